import { toText } from "./text";

const REFERENCES: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;", "'": "&#39;" };

/** Makes a value safe inside texts and quoted attributes of HTML that is written as text. */
export function escapeHtml(text: unknown): string {
  return toText(text).replace(/[&<>"']/g, (character) => REFERENCES[character] ?? character);
}
