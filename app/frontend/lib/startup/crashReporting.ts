import { NativeModules } from 'react-native';

/** Where crash reports go: a build setting, empty = off. */
const DESTINATION = '';

let started = false;

/** Starts the phone's crash reporting once, when this build has a destination for it. */
export function setupCrashReporting() {
  if (started) return;
  started = true;
  if (!DESTINATION) return;
  const preview = NativeModules.VynSystemModule?.packageName?.endsWith('.preview');
  try {
    NativeModules.VynCrashReports?.start({
      destination: DESTINATION,
      environment: preview ? 'preview' : 'production',
      tracesSampleRate: 0,
    });
  } catch {
    // An app without crash reports is better than none.
  }
}
