/** The apps that run inside Vyn. */

import { __iconData as labIcon } from 'lucide-react-native/icons/flask-conical';
import { __iconData as testIcon } from 'lucide-react-native/icons/monitor-smartphone';
import type { IconData } from '#/components/ui/Icon';
import { sameWords } from '#/lib/text/sameForm';

export interface Extension {
  /**
   * Also the key under which launchExtension finds the panel and asks the configuration. Changed
   * here alone, it leaves an available extension with no more than the "coming soon" toast.
   */
  id: string;
  name: string;
  description: string;
  icon: IconData;
  /** Lower-case words that a search finds. */
  tags: readonly string[];
  developer: string;
  category: string;
  version: string;
  about: string;
  features: readonly string[];
  /** Unless the server's configuration says otherwise. */
  available: boolean;
}

/**
 * Search results keep this order.
 */
export const EXTENSIONS: readonly Extension[] = [
  {
    id: 'cbt',
    name: 'CBT app',
    description: 'Computer-based tests — practise and sit exams on the canvas',
    icon: testIcon,
    tags: ['exam', 'test', 'quiz', 'jamb', 'waec', 'practice', 'questions'],
    developer: 'Brellowmarsh',
    category: 'Education · Assessment',
    version: '0.1',
    about:
      'Sit timed computer-based tests without leaving your drawing. Questions open beside the canvas so you can work rough solutions in ink, then answer. Practice mode gives instant feedback; exam mode keeps the clock and the marking scheme of the real thing.',
    features: [
      'Timed exam and practice modes',
      'Work each question out in ink beside it',
      'Instant marking with worked explanations',
      'Past-question banks by subject and year',
    ],
    available: true,
  },
  {
    id: 'science-labs',
    name: 'Science labs',
    description: 'Virtual experiments — physics, chemistry and biology',
    icon: labIcon,
    tags: ['lab', 'experiment', 'physics', 'chemistry', 'biology', 'simulation'],
    developer: 'Brellowmarsh',
    category: 'Education · Science',
    version: '1.0',
    about:
      'Build laboratory diagrams from real apparatus — beakers, flasks, burners, stands, circuits, optics — straight onto the canvas. Pour, tilt and connect; liquids stay level, streams pour, cables snap to terminals. Every piece keeps its properties so you can edit it later.',
    features: [
      '298 pieces of apparatus across chemistry, physics and biology',
      'Liquids that pour, drain and layer',
      'Snapping: apparatus onto surfaces, cables onto terminals',
      'Rotate, flip, group and arrange like any other item',
    ],
    available: true,
  },
];

/**
 * Gives undefined for an id that is not in the list.
 */
export const extensionById = (id: string) => EXTENSIONS.find((extension) => extension.id === id);

/**
 * A query has to stand as a whole inside one single text: "phys" finds the labs, but "lab exam"
 * finds nothing, though "lab" and "exam" are both tags. The result is a new array, so a caller may
 * change it without touching the list, though the entries in it are shared.
 */
export function searchExtensions(query: string): Extension[] {
  // A blank query becomes "", which every text includes, so it finds all extensions.
  const wanted = sameWords(query).trim();
  // Name and description are lowered here, but tags are compared as written: a tag with a capital
  // letter would not be found by a lower-case query.
  return EXTENSIONS.filter(({ name, description, tags }) =>
    [name.toLowerCase(), description.toLowerCase(), ...tags].some((text) => text.includes(wanted)),
  );
}
