/** The renderer's types, for those who never load it themselves. */
export type * from '../../../../apparatus';
