/*
 * Raises an alert and files the same text as a system notice; the flag lives in memory, so a
 * restarted app may tell it again.
 */
import { Alert } from 'react-native';
import { pushNotification } from '../inbox/notifications';

let warned = false;

/** Told once: on this device drawings can't be kept. */
export function warnNoKv() {
  if (warned) return;
  warned = true;
  const title = 'Rebuild required';
  const body =
    "Saving/opening drawings needs the updated native build — metadata works, but canvas contents can't persist until the app is rebuilt.";
  Alert.alert(title, body);
  pushNotification({ kind: 'system', title, body });
}
