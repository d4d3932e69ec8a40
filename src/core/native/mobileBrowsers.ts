import { isQuorviNativeAndroid } from "./nativeBridge";

export function isAndroidBrowser(): boolean {
  return !isQuorviNativeAndroid() && /android/i.test(navigator.userAgent);
}

/** Newer iPads say that they are computers, but no such computer has a touch screen. */
export function isIosBrowser(): boolean {
  const { userAgent, maxTouchPoints } = navigator;
  return /iphone|ipad|ipod/i.test(userAgent) || (/macintosh/i.test(userAgent) && maxTouchPoints > 1);
}
