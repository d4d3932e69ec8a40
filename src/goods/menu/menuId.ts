import { toText } from "../../core/rules/text";

/** As the restaurant's settings write the ids of products and ingredients. */
export function toMenuId(value: unknown): string {
  return toText(value || "")
    .trim()
    .replace(/[^\w-]/g, "")
    .slice(0, 160);
}

/** The ids, each once and without empty ones. */
export function listMenuIds(values: readonly unknown[]): string[] {
  return [...new Set(values.map(toMenuId))].filter(Boolean);
}
