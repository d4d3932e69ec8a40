import { getQuorviRuntimeMode, isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { drawRandomCharacters } from "../../core/rules/codes";
import { toLowerText } from "../../core/rules/text";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { isChatIsolated } from "../../core/settings/edition";

/**
 * How the cloud identifies this device for push messages. There is one record for each edition of the application and
 * each address.
 */
export interface PushDevice {
  deviceId: string;
  host: string;
  origin: string;
  appMode: AppMode;
  /** The id of the record. */
  docId: string;
  platform: string;
  userAgent: string;
}

type AppMode = "android_apk" | "chat" | "app";

const DEVICE_ID_KEY = "quorvi-fcm-device-id";

export function describePushDevice(): PushDevice {
  const isNative = isQuorviNativeAndroid();
  const { hostname, origin } = window.location;
  const device = {
    deviceId: getNotificationDeviceId(),
    appMode: getNotificationAppMode(),
    host: hostname || (isNative ? "android-apk" : ""),
  };
  return {
    ...device,
    origin: origin || (isNative ? "https://localhost" : ""),
    docId: buildPushTokenId(device),
    platform: readPlatform() || (isNative ? "Android" : ""),
    userAgent: navigator.userAgent || (isNative ? `Quorvi ${getQuorviRuntimeMode()}` : ""),
  };
}

/** Returns the id of this device. Without storage each call returns a new one. */
export function getNotificationDeviceId(): string {
  const stored = readStored(DEVICE_ID_KEY);
  if (stored) return stored;
  // Pages that are opened over plain HTTP in the local network don't have this function.
  const id = globalThis.crypto?.randomUUID?.() ?? `device-${Date.now()}-${drawRandomCharacters(8)}`;
  writeStored(DEVICE_ID_KEY, id);
  return id;
}

function getNotificationAppMode(): AppMode {
  if (isQuorviNativeAndroid()) return "android_apk";
  return isChatIsolated() ? "chat" : "app";
}

export function buildPushTokenId({ deviceId, appMode, host }: Pick<PushDevice, "deviceId" | "appMode" | "host">) {
  return [appMode, host, deviceId].map(toKeyPart).join("-");
}

export function toKeyPart(text: unknown): string {
  const part = toLowerText(text)
    .replace(/[^a-z0-9_-]+/g, "-")
    .replace(/^-+|-+$/g, "");
  return part.slice(0, 80) || "unknown";
}

function readPlatform(): string {
  const { userAgentData } = navigator as { userAgentData?: { platform?: string } };
  return userAgentData?.platform || navigator.platform || "";
}
