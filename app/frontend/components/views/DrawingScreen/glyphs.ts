/** The pictures for what the library holds. */
export { __iconData as folderIcon } from 'lucide-react-native/icons/folder';
export { __iconData as drawingIcon } from 'lucide-react-native/icons/signature';
