/**
 * Which drawings, folders and tags there are, which drawing is open, and where the library stands. What a drawing holds is
 * stored apart, under `contentKey`.
 */
import { useMemo } from 'react';
import { createVynStore } from '#/native-package';

export interface DrawingMeta {
  id: string;
  name: string;
  /** "" is the root. */
  folderId: string;
  /** Times are milliseconds since the epoch. */
  createdAt: number;
  /** Of its content, name or return from the trash. */
  updatedAt: number;
  itemCount?: number;
  lastOpenedAt?: number;
  /** A file or a data address. */
  thumbnailUri?: string;
  /** Width ÷ height. */
  thumbAspect?: number;
  starred?: boolean;
  /** Present = in the trash. */
  deletedAt?: number;
  /** The only tag of old records; `tags` replaces it at the first change. */
  category?: string;
  tags?: string[];
  /** The room through which the drawing came here, and what the room calls it. */
  collabRoomId?: string;
  collabDrawingId?: string;
  /** The drawing to go back to after the room. */
  collabPreJoinId?: string;
  collabCode?: string | null;
  collabHostId?: string;
  /** The user has left that room, or was sent away: the app does not go back by itself. */
  collabLeft?: boolean;
  /** What undo has taken away here since, by the names that it has in the room. */
  collabUndone?: string[];
  /** Size of its document file, in bytes. */
  vynSize?: number;
}

export interface FolderMeta {
  id: string;
  name: string;
  /** "" is the root. */
  parentId: string;
  createdAt: number;
  deletedAt?: number;
  tags?: string[];
}

/** A tag, as users call it. */
export interface DrawingCategory {
  name: string;
  /** "#rrggbb" */
  color: string;
}

const DEFAULT_CATEGORIES: DrawingCategory[] = [
  { name: 'Math', color: '#7c6cff' },
  { name: 'Physics', color: '#3b82f6' },
  { name: 'Chemistry', color: '#12b981' },
  { name: 'Biology', color: '#ec4899' },
  { name: 'Computer Science', color: '#f59e0b' },
];

/** Reading back the saved lists replaces them: add to them only after `whenHydrated`. */
export const drawingStore = createVynStore(
  'drawings',
  {
    /** Newest first. */
    list: [] as DrawingMeta[],
    /** Oldest first. */
    folders: [] as FolderMeta[],
    categories: DEFAULT_CATEGORIES,
    /** "" = none is open. */
    activeId: '',
    currentFolderId: '',
    managerOpen: false,
  },
  { persist: true },
);

/** Where the engine's key-value store keeps what a drawing holds. */
export const contentKey = (id: string) => `drawing:${id}`;

const IDS_AT_ONCE = 1_000_000;
let lastId = { time: 0, number: 0 };

/** Hundreds are made within a millisecond, and two drawings of one id would share what they hold. */
export function newId() {
  const time = Date.now();
  const number = time === lastId.time ? (lastId.number + 1) % IDS_AT_ONCE : Math.floor(Math.random() * IDS_AT_ONCE);
  lastId = { time, number };
  return `d${time.toString(36)}${number.toString(36)}`;
}

export const useDrawings = () => drawingStore.use('list');
export const useFolders = () => drawingStore.use('folders');
export const useCategories = () => drawingStore.use('categories');
export const useCurrentFolderId = () => drawingStore.use('currentFolderId');
export const useActiveDrawingId = () => drawingStore.use('activeId');
export const useDrawingManagerOpen = () => drawingStore.use('managerOpen');

function useDrawingsThat(isMeant: (drawing: DrawingMeta) => boolean) {
  const drawings = useDrawings();
  return useMemo(() => drawings.filter(isMeant), [drawings, isMeant]);
}

const isLive = ({ deletedAt }: DrawingMeta) => !deletedAt;
const isStarred = (drawing: DrawingMeta) => Boolean(drawing.starred) && isLive(drawing);
const isTrashed = ({ deletedAt }: DrawingMeta) => Boolean(deletedAt);

export const useLiveDrawings = () => useDrawingsThat(isLive);
export const useStarred = () => useDrawingsThat(isStarred);
export const useTrashed = () => useDrawingsThat(isTrashed);

export const findDrawing = (id: string) => drawingStore.get('list').find((drawing) => drawing.id === id);
export const activeDrawing = () => findDrawing(drawingStore.get('activeId'));

export const tagsOf = ({ tags, category }: Pick<DrawingMeta, 'tags' | 'category'>): string[] =>
  tags ?? (category ? [category] : []);

export const toggled = (tags: readonly string[], tag: string) =>
  tags.includes(tag) ? tags.filter((each) => each !== tag) : [...tags, tag];

export const categoryColor = (name: string) =>
  drawingStore.get('categories').find((category) => category.name === name)?.color;

/** The folder itself, or the nearest one around it that can be opened: what is put into a folder must be found again. */
export function livePlace(folderId: string): string {
  const folders = new Map(drawingStore.get('folders').map((folder) => [folder.id, folder]));
  const path: FolderMeta[] = [];
  for (let id = folderId; id; ) {
    const folder = folders.get(id);
    // A way up that ends nowhere, or in itself, leads to no folder that shows.
    if (!folder || path.includes(folder)) return '';
    path.push(folder);
    id = folder.parentId;
  }
  const top = path.findLastIndex(({ deletedAt }) => deletedAt);
  return path[top + 1]?.id ?? '';
}

/** Changes the listed drawings; a field set to undefined is gone. */
export function patchDrawings(
  ids: readonly string[],
  patch: Partial<DrawingMeta> | ((drawing: DrawingMeta) => Partial<DrawingMeta>),
) {
  const patched = (drawing: DrawingMeta) => ({
    ...drawing,
    ...(typeof patch === 'function' ? patch(drawing) : patch),
  });
  const list = drawingStore.get('list');
  const meant = new Set(ids);
  drawingStore.set(
    'list',
    list.map((drawing) => (meant.has(drawing.id) ? patched(drawing) : drawing)),
  );
}

let arrived = new Map<string, Partial<DrawingMeta>>();

/** For what arrives by the hundred: all that comes within a moment is one change of the list. */
export function patchDrawingSoon(id: string, patch: Partial<DrawingMeta>) {
  if (arrived.size === 0) {
    setTimeout(() => {
      const patches = arrived;
      arrived = new Map();
      patchDrawings([...patches.keys()], (drawing) => patches.get(drawing.id)!);
    }, 50);
  }
  arrived.set(id, { ...arrived.get(id), ...patch });
}

/** Not in the list yet. */
export function newDrawingMeta(name = 'Untitled', folderId = ''): DrawingMeta {
  const now = Date.now();
  return { id: newId(), name, folderId: livePlace(folderId), createdAt: now, updatedAt: now };
}

/** The last one comes first. */
export function addDrawingMetas(added: readonly DrawingMeta[]) {
  drawingStore.set('list', [...[...added].reverse(), ...drawingStore.get('list')]);
}

/** Opens nothing. */
export function createDrawingMeta(name?: string, folderId?: string): DrawingMeta {
  const drawing = newDrawingMeta(name, folderId);
  addDrawingMetas([drawing]);
  return drawing;
}

/** The records alone. */
export function removeDrawingMetas(ids: readonly string[]) {
  const list = drawingStore.get('list');
  drawingStore.set(
    'list',
    list.filter((drawing) => !ids.includes(drawing.id)),
  );
}

export const renameDrawing = (id: string, name: string) => patchDrawings([id], { name, updatedAt: Date.now() });
export const toggleStar = (id: string) => patchDrawings([id], ({ starred }) => ({ starred: !starred }));
export const bulkStar = (ids: readonly string[]) => patchDrawings(ids, { starred: true });
export const toggleDrawingTag = (id: string, tag: string) =>
  patchDrawings([id], (drawing) => ({ tags: toggled(tagsOf(drawing), tag), category: undefined }));
export const moveDrawingsToFolder = (ids: readonly string[], folderId: string) => patchDrawings(ids, { folderId });
export const bulkRestore = (ids: readonly string[]) =>
  patchDrawings(ids, ({ folderId }) => ({
    deletedAt: undefined,
    updatedAt: Date.now(),
    folderId: livePlace(folderId ?? ''),
  }));
export const restoreDrawing = (id: string) => bulkRestore([id]);
export const setDrawingCollabCode = (id: string, collabCode: string | null) => patchDrawings([id], { collabCode });
/** Whatever drawing the room has on this device. */
export const leaveCollabDrawing = (code: string) =>
  patchDrawings(
    drawingStore.get('list').flatMap(({ id, collabCode }) => (collabCode === code ? [id] : [])),
    { collabLeft: true },
  );
export const setDrawingCollabHost = (id: string, collabHostId: string) => patchDrawings([id], { collabHostId });
