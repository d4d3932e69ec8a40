import { createSearchMatcher } from "../../core/rules/search";

interface SearchedEntry {
  label?: string;
  name?: string;
  title?: string;
  description?: string;
  type?: string;
  category?: string;
}

/** Returns the filter of the search field, which finds blocks, presets, packs and saved sections. */
export function createBuilderMatcher(query: string): (entry: SearchedEntry) => boolean {
  const matches = createSearchMatcher(query);
  return ({ label, name, title, description, type, category }) =>
    matches([label, name, title, description, type, category]);
}
