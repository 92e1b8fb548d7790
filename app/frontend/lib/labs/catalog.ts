/** The apparatus that can be placed, and how it is found. */

import thumbs from '#/assets/labs/thumbs.png';
import { sameWords } from '#/lib/text/sameForm';
import data from './generated/catalog.json';

export interface LabCatalogItem {
  /** Names it in the sources of items. */
  slug: string;
  /** Names it to the renderer. */
  type: string;
  label: string;
  category: string;
  categoryLabel: string;
  module: string;
  /** Column and row of its thumbnail; −1 = none. */
  sprite: number[];
}

export interface LabCatalogModule {
  id: string;
  label: string;
  categories: { id: string; label: string; count: number }[];
}

const ARROW_TYPE = '__arrow';
const arrow: LabCatalogItem = {
  slug: 'arrow',
  type: ARROW_TYPE,
  label: 'Arrow / Label',
  category: 'labels',
  categoryLabel: 'Labels & arrows',
  module: 'various',
  sprite: [-1, -1],
};

/** The drawn pieces, and the arrow that needs no thumbnail. */
export const LABS_CATALOG = {
  thumbs: data.thumbs,
  modules: data.modules.map((module): LabCatalogModule => {
    if (module.id !== arrow.module) return module;
    return {
      ...module,
      categories: [{ id: arrow.category, label: arrow.categoryLabel, count: 1 }, ...module.categories],
    };
  }),
  items: [...data.items, arrow] as LabCatalogItem[],
};

export const LABS_THUMBS = thumbs;
export const LABS_THUMB_ROWS = Math.ceil(LABS_CATALOG.items.length / LABS_CATALOG.thumbs.columns);

const bySlug = new Map(LABS_CATALOG.items.map((item) => [item.slug, item]));
const byType = new Map(LABS_CATALOG.items.map((item) => [item.type, item]));
export const labItemBySlug = (slug: string) => bySlug.get(slug);
export const labItemByType = (type: string) => byType.get(type);

function scoreOf({ label, type, categoryLabel, module }: LabCatalogItem, term: string): number {
  const name = sameWords(label);
  if (name.startsWith(term)) return 6;
  if (name.includes(term)) return 4;
  if (type.toLowerCase().includes(term)) return 3;
  return categoryLabel.toLowerCase().includes(term) || module.includes(term) ? 1 : 0;
}

/** What matches every word, best first; everything for an empty query. */
export function searchLabs(query: string): LabCatalogItem[] {
  const terms = sameWords(query).split(/\s+/).filter(Boolean);
  if (terms.length === 0) return LABS_CATALOG.items;
  return LABS_CATALOG.items
    .map((item) => ({ item, scores: terms.map((term) => scoreOf(item, term)) }))
    .filter(({ scores }) => !scores.includes(0))
    .map(({ item, scores }) => ({ item, score: scores.reduce((sum, score) => sum + score) }))
    .sort((a, b) => b.score - a.score || a.item.label.localeCompare(b.item.label))
    .map(({ item }) => item);
}
