import type { DrawingCategory, DrawingMeta, FolderMeta } from '#/state/drawingStore';

/** A drawing as tiles, rows and menus get it. */
export interface DrawingItemProps {
  drawing: DrawingMeta;
  /** Open on the canvas. */
  active: boolean;
  /** On its way to another folder. */
  isCut: boolean;
  trashMode: boolean;
  categories: readonly DrawingCategory[];
  selected: boolean;
  hasClipboard: boolean;
  onSelectToggle(): void;
  onOpen(): void;
  onOpenGallery(): void;
  onPeek(): void;
  onDuplicate(): void;
  onShortcut(): void;
  onShare(): void;
  onSaveAs(): void;
  /** Somebody may share it soon. */
  onPrewarm(): void;
  onPaste(): void;
  onCopy(): void;
  onCut(): void;
  onStar(): void;
  onRestore(): void;
  onRename(): void;
  onDelete(): void;
  onNewCategory(): void;
  onSetCategory(name: string): void;
}

/** The same for a folder. */
export interface FolderItemProps {
  folder: FolderMeta;
  itemCount: number;
  isCut: boolean;
  trashMode: boolean;
  categories: readonly DrawingCategory[];
  hasClipboard: boolean;
  onOpen(): void;
  onCopy(): void;
  onCut(): void;
  onRename(): void;
  onDelete(): void;
  onRestore(): void;
  onDuplicate(): void;
  onShortcut(): void;
  onShare(): void;
  onPaste(): void;
  onPeek(): void;
  onNewTag(): void;
  onToggleTag(name: string): void;
}
