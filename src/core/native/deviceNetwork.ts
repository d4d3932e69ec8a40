import { isQuorviNativeAndroid } from "./nativeBridge";

/** The answer to whoever asks for something that only the cloud can do. */
export const OFFLINE = "Sin conexión a internet. Conéctate e inténtalo de nuevo.";

/** Whether the cloud is worth asking. Android's web view reports "offline" on lines that work, so there it isn't believed. */
export const isDeviceOnline = (): boolean => isQuorviNativeAndroid() || navigator.onLine;
