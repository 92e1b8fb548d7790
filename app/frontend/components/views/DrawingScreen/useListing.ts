/*
 * Collects what the library's list depends on from the stores and has `listLibrary` work out the
 * listing. The result is memoized, so a render that changes none of the nine inputs gets the same
 * object back.
 */
import { useMemo } from 'react';
import { useCurrentFolderId, useDrawings, useFolders } from '#/state/drawingStore';
import {
  useActiveGroup,
  useExpandedFolderIds,
  useSearchQuery,
  useSortBy,
  useSortDir,
  useTagFilter,
} from './libraryStores';
import { listLibrary } from './listing';

/** What the library shows now. */
export function useListing() {
  const drawings = useDrawings();
  const folders = useFolders();
  const group = useActiveGroup();
  const currentFolderId = useCurrentFolderId();
  const search = useSearchQuery();
  const tagFilter = useTagFilter();
  const sortBy = useSortBy();
  const sortDir = useSortDir();
  const expandedFolderIds = useExpandedFolderIds();
  // An input missing from the dependencies would leave the listing stale. `query` is trimmed,
  // whereas `listLibrary` gets the search as typed.
  return useMemo(
    () => ({
      group,
      query: search.trim(),
      ...listLibrary({
        drawings,
        folders,
        group,
        currentFolderId,
        search,
        tagFilter,
        sortBy,
        sortDir,
        expandedFolderIds,
      }),
    }),
    [drawings, folders, group, currentFolderId, search, tagFilter, sortBy, sortDir, expandedFolderIds],
  );
}
