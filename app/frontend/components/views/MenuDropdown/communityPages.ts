/*
 * Holds the list of community links with their icons, drawn from inline vector shapes. It is plain
 * data without any logic, and read-only as an array, so entries are changed here and not at run
 * time.
 */
import type { IconData } from '#/components/ui/Icon';

/**
 * One entry: all three fields are required, so a page cannot be added without an icon.
 */
interface CommunityPage {
  name: string;
  /**
   * A full address with its scheme. To lead elsewhere, an entry needs no change but this one.
   */
  url: string;
  /**
   * Takes the same type as the Lucide icons in the menus: `node` lists pairs of an SVG tag and its
   * attributes, so `MenuRow` can draw either kind.
   */
  icon: IconData;
}

/** Whoever ships the app puts its own pages here; until then they lead to the services themselves. */
export const COMMUNITY_PAGES: readonly CommunityPage[] = [
  {
    name: 'GitHub',
    url: 'https://github.com',
    icon: {
      node: [
        [
          'path',
          {
            d: 'M15 22v-4a4.8 4.8 0 0 0-1-3.5c3 0 6-2 6-5.5.08-1.25-.27-2.48-1-3.5.28-1.15.28-2.35 0-3.5 0 0-1 0-3 1.5-2.64-.5-5.36-.5-8 0C6 2 5 2 5 2c-.3 1.15-.3 2.35 0 3.5A5.4 5.4 0 0 0 4 9c0 3.5 3 5.5 6 5.5-.39.49-.68 1.05-.85 1.65-.17.6-.22 1.23-.15 1.85v4',
          },
        ],
        ['path', { d: 'M9 18c-4.51 2-5-2-7-2' }],
      ],
    },
  },
  {
    name: 'X',
    url: 'https://x.com',
    icon: {
      node: [
        ['path', { d: 'M4 4l11.7 16H20L8.3 4z' }],
        ['path', { d: 'M4 20l6.8-7.3M13.2 11.3L20 4' }],
      ],
    },
  },
  {
    name: 'Discord',
    url: 'https://discord.com',
    icon: {
      node: [
        ['circle', { cx: 9, cy: 12, r: 1 }],
        ['circle', { cx: 15, cy: 12, r: 1 }],
        ['path', { d: 'M7.5 7.5c3-1 6-1 9 0M7 16.5c3.5 1 6.5 1 10 0' }],
        [
          'path',
          {
            d: 'M15.5 17c0 1 1.5 3 2 3 1.5 0 2.8-1.7 3.5-3 .7-1.7.5-5.8-1.5-11.5C18 4.5 16.5 4.2 15 4l-1 2.5M8.5 17c0 1-1.4 3-1.8 3C5.3 20 4.1 18.3 3.5 17c-.7-1.7-.5-5.8 1-11.5C5.9 4.5 7.3 4.2 8.5 4l1 2.5',
          },
        ],
      ],
    },
  },
];
