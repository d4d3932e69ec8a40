import { isQuorviNativeAndroid } from "./nativeBridge";

/** Whether the cloud is worth asking. Android's web view reports "offline" on lines that work, so there it isn't believed. */
export const isDeviceOnline = (): boolean => isQuorviNativeAndroid() || navigator.onLine;
