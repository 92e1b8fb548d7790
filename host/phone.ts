/** Switches the phone on: storage, modules, views. The app script may load when this has settled. */

import { isDriven, offerModule, phone } from './driver';
import { openDurable } from './durable';
import { INSTALLED_PACKS } from './engine/brushes/shelf';
import { createEngine } from './engine/createEngine';
import { takeOverPictures } from './engine/storage/keptPictures';
import { freeUnnamedPictures } from './engine/storage/unnamedPictures';
import { keepFiles } from './files';
import { appIsRunning } from './links';
import { assistKeys } from './modules/assist';
import { tameBrowserWindow } from './modules/browserWindow';
import { createCallAudioModule } from './modules/callAudio';
import { registerFont } from './modules/fonts';
import { createFsModule } from './modules/fs';
import { createMicAnalyzerModule } from './modules/micAnalyzer';
import { createNotificationModule } from './modules/notification';
import { moveSidewaysLists } from './modules/sidewaysLists';
import { createSignInModule } from './modules/signIn';
import { createSlotModule } from './modules/slots';
import { createSplashModule } from './modules/splash';
import { followStylusButtons } from './modules/stylus';
import { createSystemModule } from './modules/system';
import { withUndoKeys } from './modules/undoKeys';
import { createVideoMotionModule } from './modules/videoMotion';
import { keepLettersWhole } from './modules/wholeLetters';
import { loadShippedFiles } from './shippedFiles';
import { valueSlots } from './slots';
import './views';

/** A browser window covers no part of the app. */
function reportInsets() {
  for (const side of ['Top', 'Bottom', 'Left', 'Right']) valueSlots.set(`__vynInset${side}`, 0);
  // Set after the four sides, so whoever finds this slot filled finds the insets filled too.
  valueSlots.set('__vynInsetSeen', 1);
}

/**
 * The order matters: stores are opened first, because modules are built around them, then the
 * modules are offered, and the listeners on the page follow. A store that fails to open rejects
 * the whole start before a module is offered.
 */
export async function startPhone() {
  // All four load side by side. `loadShippedFiles` stands last because its result isn't taken, and
  // the three names match the first three by position.
  const [files, secure, shortcuts] = await Promise.all([
    // Brushes are drawn with at once.
    keepFiles(INSTALLED_PACKS),
    openDurable<string>('secure'),
    openDurable<true>('shortcuts'),
    loadShippedFiles(),
  ]);
  // Not awaited, so the start doesn't wait for it, and a failure is logged without stopping the
  // phone.
  freeUnnamedPictures().catch((error) => console.error('Unused pictures stay', error));
  offerModule('VynSlots', createSlotModule(), { sync: true });
  // The key listener is added here, once; each engine that `create` makes later takes over the
  // keys.
  offerModule('VynEngine', { create: withUndoKeys(createEngine) }, { sync: true });
  offerModule('VynFs', createFsModule(files.saved, takeOverPictures));
  offerModule('VynSystemModule', createSystemModule(secure, shortcuts));
  offerModule('VynNotification', createNotificationModule());
  offerModule('VynSplashScreen', createSplashModule());
  offerModule('VynFonts', { registerFont });
  // Making this module wraps `getUserMedia`, so camera tracks opened before this point can't be
  // found by id.
  offerModule('VynVideoMotion', createVideoMotionModule());
  offerModule('VynMicAnalyzer', createMicAnalyzerModule());
  offerModule('auth', createSignInModule());
  offerModule('audio', createCallAudioModule(), { sync: true });

  reportInsets();
  followStylusButtons();
  tameBrowserWindow();
  moveSidewaysLists();
  assistKeys();
  // Its listeners sit on the document in the capture phase, and so hear input before handlers on
  // the fields themselves.
  keepLettersWhole();

  if (isDriven) {
    // Has to stand before the setup hook runs. The hook is awaited, so what it arranges is in
    // place before `appIsRunning`.
    window.vynPhone = phone;
    await window.vynPhoneSetup?.(phone);
  }
  appIsRunning();
}
