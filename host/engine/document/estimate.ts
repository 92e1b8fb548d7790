/** The size of a text where there is no canvas to measure it on: near enough for boxes and hits. */
import type { TextMeasurer } from '../model.ts';

export const estimator: TextMeasurer = {
  measure(node) {
    const html = 'paragraph' in node && node.html === undefined ? node.paragraph.runs : (node.html ?? '');
    const lines =
      typeof html === 'string'
        ? html
            .replace(/<br>|<\/(p|div)>(?=.)/g, '\n')
            .replace(/<[^>]*>/g, '')
            .split('\n')
        : html
            .map((run) => (run.kind === 'br' ? '\n' : (run.text ?? '')))
            .join('')
            .split('\n');
    const size = 'fontSize' in node ? node.fontSize : ('paragraph' in node && node.paragraph.runs[0]?.size) || 24;
    return { width: Math.max(...lines.map((line) => line.length), 1) * size * 0.5, height: lines.length * size * 1.25 };
  },
};
