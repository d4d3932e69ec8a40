import { createPreferenceStore } from "../../core/preferences/preferenceStore";
import { parseHexColor } from "../../core/rules/colours";
import { asArray, toText } from "../../core/rules/text";

const MAX_COLORS = 12;

const preferences = createPreferenceStore({
  definitions: { colors: { key: "quorvi-color-history-v1", normalize: normalizeColorHistory } },
});

/** The colours that somebody kept on this device, for every colour picker. */
export const colorHistoryStore = {
  read: (): string[] => JSON.parse(preferences.read("colors")),
  /** The list as it now counts: each colour once, at its first place. */
  write: (colors: string[]): string[] => JSON.parse(preferences.write("colors", colors)),
};

function normalizeColorHistory(value: unknown): string {
  const colors = new Set(readList(value).map(parseHexColor).filter(Boolean));
  return JSON.stringify([...colors].slice(0, MAX_COLORS));
}

function readList(value: unknown): unknown[] {
  if (Array.isArray(value)) return value;
  try {
    return asArray(JSON.parse(toText(value)));
  } catch {
    return [];
  }
}
