import { isRecord } from "../../src/core/rules/cloudValues";
import { LOCAL_SYNC_MODULES } from "../../src/local-first/sync/moduleMarkers";

/**
 * Everybody in a store writes into its record which parts of the store have changed, and each till reads that record at
 * each sale. So these fields stay small: otherwise they would slow every till down, and leave no room for the store's
 * settings.
 */
const MAX_LENGTH = 200;
const STATE_FIELDS = ["schemaVersion", "updatedAt", "modules"];
/** Older versions wrote `date`, or the time alone in place of a marker. */
const MARKER_TEXTS = ["version", "updatedAt", "date", "reason"];

/** Returns whether a store's record can have this as `localSync`. */
export function isShortNews(news: unknown): boolean {
  if (!isRecord(news) || !isRecord(news.modules)) return false;
  const modules = Object.entries(news.modules);
  return (
    Object.keys(news).every((name) => STATE_FIELDS.includes(name)) &&
    typeof news.schemaVersion === "number" &&
    isShort(news.updatedAt) &&
    modules.every(([name, marker]) => LOCAL_SYNC_MODULES.some((known) => known === name) && isShortMarker(marker))
  );
}

function isShortMarker(marker: unknown): boolean {
  if (!isRecord(marker)) return isShort(marker);
  const { schemaVersion = 1, ...texts } = marker;
  const isKnownText = ([name, text]: [string, unknown]) => MARKER_TEXTS.includes(name) && typeof text === "string";
  return (
    typeof schemaVersion === "number" &&
    Object.entries(texts).every(isKnownText) &&
    isShort(Object.values(texts).join(""))
  );
}

export const isShort = (value: unknown): boolean => typeof value === "string" && value.length <= MAX_LENGTH;
