/** Letters as the server keeps them. */
export interface InboxLetter {
  id: string;
  title: string;
  body: string;
  createdAt: string;
  read: boolean;
  link: string | null;
  type: string;
}

/** Which letters the server also pushes: tests, classes and rooms, messages from Vyn's makers, the system's. */
export interface PushPrefs {
  cbt: boolean;
  collab: boolean;
  admin: boolean;
  system: boolean;
}
