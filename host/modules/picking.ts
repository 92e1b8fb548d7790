/** The browser's file chooser, in place of the phone's pickers. */
import { CACHE, isFolder, writeFile } from '../files';

/** Nothing when the person cancels. */
function choose(accept: string, multiple: boolean): Promise<File[]> {
  return new Promise((resolve) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.accept = accept;
    input.multiple = multiple;
    input.hidden = true;
    const end = (files: File[]) => {
      input.remove();
      resolve(files);
    };
    input.addEventListener('change', () => end([...(input.files ?? [])]));
    input.addEventListener('cancel', () => end([]));
    document.body.append(input);
    input.click();
  });
}

let number = 0;

/** Copies each chosen file to a folder of its own, so that it keeps its name. */
export async function pickFiles(types: string[], multiple: boolean) {
  const files = await choose(types.includes('*/*') ? '' : types.join(), multiple);
  return Promise.all(
    files.map(async (file) => {
      const bytes = new Uint8Array(await file.arrayBuffer());
      do number += 1;
      while (isFolder(`${CACHE}picked/${number}`));
      const uri = `${CACHE}picked/${number}/${file.name.replace(/[/\\]/g, '_')}`;
      writeFile(uri, bytes);
      return { uri, name: file.name, size: file.size, file };
    }),
  );
}
