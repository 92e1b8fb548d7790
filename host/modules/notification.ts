import type { VynNotification } from '#/native-package/moduleTypes';

/** No push service reaches this window: no token, so that rings and letters come through the app's own connection. */
export function createNotificationModule(): VynNotification & Record<string, unknown> {
  return {
    getToken: async () => null,
    requestPermission: async () => true,
    hasPermission: async () => true,
    consumePendingActions: async () => [],
    consumePendingRing: async () => '',
    stopRing: async () => {},
    getRingCapabilities: async () => null,
    openRingSetting: async () => false,
    createChannel: async () => {},
    show: async () => null,
    showCall: async () => null,
    cancel: async () => {},
    cancelAll: async () => {},
    activeRing: async () => '',
  };
}
