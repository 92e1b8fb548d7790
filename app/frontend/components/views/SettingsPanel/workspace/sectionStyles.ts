/*
 * Spacing between the rows of a section, shared by the sections here.
 */
import { StyleSheet } from '#/styling';

export const sectionStyles = StyleSheet.create({ section: { gap: 10 }, wide: { gap: 12 } });
