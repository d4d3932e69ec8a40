import { drawSecret, generateShortId } from "../../core/rules/codes";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";

/**
 * How a store knows a device that it let in without a Google account. The id names it; the recovery key, which only the
 * cloud's functions ever see, proves that it is the same one. Who clears the browser's storage has a new device.
 */
const DEVICE_ID_KEY = "quorvi-profile-invite-device-id";
const RECOVERY_KEY_KEY = "quorvi-profile-invite-recovery-key-v1";

const SHORTEST_KEY = 24;
const LONGEST_KEY = 96;

/** What every request for access sends about the device. */
export interface DeviceIdentity {
  deviceId: string;
  deviceRecoveryKey: string;
  deviceLabel: string;
}

export function getDeviceIdentity(): DeviceIdentity {
  return { deviceId: getDeviceId(), deviceRecoveryKey: getDeviceRecoveryKey(), deviceLabel: getDeviceLabel() };
}

export function getDeviceId(): string {
  const stored = readStored(DEVICE_ID_KEY);
  if (stored) return stored;
  const time = Date.now().toString(36);
  const id = `dev_${generateShortId()}_${time}`;
  return writeStored(DEVICE_ID_KEY, id) ? id : `dev_${time}`;
}

/** The device's recovery key. Empty where nothing can be stored: such a device can't be admitted. */
export function getDeviceRecoveryKey(): string {
  const stored = (readStored(RECOVERY_KEY_KEY) ?? "").replace(/[^\w-]/g, "").slice(0, LONGEST_KEY);
  if (stored.length >= SHORTEST_KEY) return stored;
  const key = drawSecret();
  return writeStored(RECOVERY_KEY_KEY, key) ? key : "";
}

/** "Linux armv8l - Mobile Safari/537.36": by this an administrator tells two phones apart. */
export function getDeviceLabel(): string {
  if (typeof navigator === "undefined") return "Dispositivo web";
  const browser = navigator.userAgent.split(/\s+/).filter(Boolean).slice(-2).join(" ") || "Navegador";
  return `${(navigator.platform || "Web").slice(0, 40)} - ${browser.slice(0, 60)}`;
}
