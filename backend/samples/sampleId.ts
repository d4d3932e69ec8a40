import { normalizeSearchText } from "../../src/core/rules/search";

/** Returns a readable id, so that a test can name a product. */
export function toSampleId(name: string): string {
  return normalizeSearchText(name).replaceAll(" ", "-");
}
