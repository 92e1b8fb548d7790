import { answerOr, NativeVynMessaging, NativeVynNotification } from './nativeModules';

/** Push messaging where a host has a service of its own for it; else what the notification module can tell. */
export const vynMessaging = {
  configure(options: object) {
    try {
      NativeVynMessaging()?.configure?.(options);
    } catch {
      // Without a configured service every question below has its neutral answer.
    }
  },
  isSupported(): boolean {
    try {
      return NativeVynMessaging()?.isSupported?.() ?? NativeVynNotification() !== null;
    } catch {
      return false;
    }
  },
  getPermission: () =>
    answerOr('unsupported', async () => {
      const messaging = NativeVynMessaging();
      if (messaging?.getPermission) return messaging.getPermission();
      const notification = NativeVynNotification();
      if (!notification) return 'unsupported';
      return (await notification.hasPermission()) ? 'granted' : 'default';
    }),
  getToken: () =>
    answerOr<string | null>(null, () => {
      const messaging = NativeVynMessaging();
      return messaging?.getToken ? messaging.getToken() : NativeVynNotification()?.getToken();
    }),
  getSubscription: () => answerOr<object | null>(null, () => NativeVynMessaging()?.getSubscription?.()),
  subscribe: () => answerOr<object | null>(null, () => NativeVynMessaging()?.subscribe?.()),
  unsubscribe: () =>
    answerOr(false, () => {
      const messaging = NativeVynMessaging();
      return messaging?.unsubscribe ? messaging.unsubscribe() : messaging?.deleteToken?.();
    }),
};
