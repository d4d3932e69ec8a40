/*
 * Narrows any value to one of two languages and keeps it on the device; only an exact "en" is
 * English, so "EN" or null gives "es".
 */
import { createPreferenceStore } from "./preferenceStore";

export type Language = "es" | "en";

export function normalizeLanguage(value: unknown): Language {
  return value === "en" ? "en" : "es";
}

const preferences = createPreferenceStore({
  definitions: { language: { key: "velm-language", normalize: normalizeLanguage } },
});

export const readLanguagePreference = () => preferences.read("language");
export const writeLanguagePreference = (value: unknown) => preferences.write("language", value);
