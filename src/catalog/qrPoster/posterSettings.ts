import { toFields } from "../../core/rules/cloudValues";
import { normalizeHexColor } from "../../core/rules/colours";
import { toText } from "../../core/rules/text";
import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";

/** The look of a store's poster. Colours are written as "#rrggbb". */
export interface CatalogQrSettings {
  version: 1;
  /** The colour of the poster and of the code's light squares. */
  backgroundColor: string;
  /** The colour of a tinted logo, and of the initial that replaces a missing one. */
  logoColor: string;
  logoTintEnabled: boolean;
  logoBackgroundColor: string;
  /** The colour of the code's dark squares and of the texts. */
  qrColor: string;
  logoBackgroundEnabled: boolean;
  /** The size of the logo in pixels of the poster. */
  logoSize: number;
  /** The name on the poster. If it is empty, the store's present name is used. */
  displayName: string;
  phoneEnabled: boolean;
  phoneText: string;
  /** The time of the last change. Empty if there was none. */
  updatedAt: string;
}

export const MIN_LOGO_SIZE = 96;
export const MAX_LOGO_SIZE = 216;
const DEFAULT_LOGO_SIZE = 176;
export const MAX_NAME_LENGTH = 46;
export const MAX_PHONE_LENGTH = 32;

export function getDefaultCatalogQrSettings(logoColor: string): CatalogQrSettings {
  return {
    version: 1,
    backgroundColor: "#ffffff",
    logoColor,
    logoTintEnabled: false,
    logoBackgroundColor: "#ffffff",
    qrColor: "#000000",
    logoBackgroundEnabled: true,
    logoSize: DEFAULT_LOGO_SIZE,
    displayName: "",
    phoneEnabled: false,
    phoneText: "",
    updatedAt: "",
  };
}

/** Reads settings from the device, the cloud or the form. Invalid values are replaced by those of the fallback. */
export function normalizeCatalogQrSettings(record: unknown, fallback: CatalogQrSettings): CatalogQrSettings {
  const fields = toFields(record);
  const readColor = (name: "backgroundColor" | "logoColor" | "logoBackgroundColor" | "qrColor") =>
    normalizeHexColor(fields[name]) || fallback[name];
  const readSwitch = (name: "logoTintEnabled" | "logoBackgroundEnabled" | "phoneEnabled") =>
    typeof fields[name] === "boolean" ? fields[name] : fallback[name];
  const readLine = (name: "displayName" | "phoneText", maxLength: number) =>
    toText(fields[name] ?? fallback[name])
      .trim()
      .slice(0, maxLength);
  return {
    version: 1,
    backgroundColor: readColor("backgroundColor"),
    logoColor: readColor("logoColor"),
    logoTintEnabled: readSwitch("logoTintEnabled"),
    logoBackgroundColor: readColor("logoBackgroundColor"),
    qrColor: readColor("qrColor"),
    logoBackgroundEnabled: readSwitch("logoBackgroundEnabled"),
    logoSize: clampQrLogoSize(fields.logoSize ?? fallback.logoSize),
    displayName: readLine("displayName", MAX_NAME_LENGTH),
    phoneEnabled: readSwitch("phoneEnabled"),
    phoneText: readLine("phoneText", MAX_PHONE_LENGTH),
    updatedAt: toText(fields.updatedAt) || fallback.updatedAt,
  };
}

export function clampQrLogoSize(size: unknown): number {
  const rounded = Math.round(Number(size) || DEFAULT_LOGO_SIZE);
  return Math.min(MAX_LOGO_SIZE, Math.max(MIN_LOGO_SIZE, rounded));
}

/** Returns the same text for settings that produce the same poster. */
export function getCatalogQrSettingsSignature({ version, updatedAt, ...look }: CatalogQrSettings): string {
  return JSON.stringify(look);
}

/** Chooses between the device's settings and the cloud's, either of which may be missing. The latest change wins. */
export function chooseCatalogQrSettings(local: unknown, synced: unknown, defaults: CatalogQrSettings) {
  const chosen = isCatalogQrSettingsNewer(synced, local) ? synced : (local ?? synced);
  return normalizeCatalogQrSettings(chosen, defaults);
}

/** Returns whether the first settings are newer than the others, which may be missing. */
export function isCatalogQrSettingsNewer(settings: unknown, other: unknown): boolean {
  if (!Object.keys(toFields(settings)).length) return false;
  return !Object.keys(toFields(other)).length || readChangeTime(settings) > readChangeTime(other);
}

const readChangeTime = (settings: unknown) => Date.parse(toText(toFields(settings).updatedAt)) || 0;

/**
 * Returns a time that is later than that of the previous change. Without this, a change would be lost on a device whose
 * clock is behind.
 */
export function stampCatalogQrChange(changed: CatalogQrSettings, now = Date.now()): string {
  return new Date(Math.max(now, readChangeTime(changed) + 1)).toISOString();
}

const getCatalogQrStorageKey = (storeId: string): string => `quorvi-catalog-qr-settings-v1:${storeId || "default"}`;

/** Returns undefined if the poster was never changed on this device. */
export const readLocalCatalogQrSettings = (storeId: string): unknown => readStoredJson(getCatalogQrStorageKey(storeId));

export function writeLocalCatalogQrSettings(storeId: string, settings: CatalogQrSettings): void {
  writeStored(getCatalogQrStorageKey(storeId), JSON.stringify(settings));
}
