import { toLowerText, toText } from "../../core/rules/text";
import { collapseText, normalizeMatchText } from "./importText";

interface Category {
  id: string;
  name: string;
}

/** Steps in a category's path that say nothing about the product. */
const STEPS = new Set(["inicio", "home", "tienda", "shop", "catalogo", "catálogo", "producto", "productos"]);
const CONTAINED = 0.88;
const LEAST_SCORE = 0.7;

/** Splits a path such as "Inicio > Ropa > Camisas" into "Ropa" and "Camisas". */
function splitCategoryPath(path: unknown): string[] {
  const segments = toText(path).split(/[>/|»›→]/);
  return segments
    .map((segment) => collapseText(segment, 120))
    .filter((segment) => segment && !STEPS.has(toLowerText(segment)));
}

/**
 * Finds the store's category for a category of another catalog. The last step of the path is compared first, since it
 * is the closest to the product.
 */
export function matchImportCategory<Known extends Category>(
  path: unknown,
  categories: readonly Known[],
): Known | undefined {
  for (const segment of splitCategoryPath(path).reverse()) {
    const wanted = normalizeMatchText(segment);
    let best: { category: Known; score: number } | undefined;
    for (const category of categories) {
      const score = scoreNames(wanted, normalizeMatchText(category.name));
      if (score >= LEAST_SCORE && score > (best?.score ?? 0)) best = { category, score };
    }
    if (best) return best.category;
  }
  return undefined;
}

/** Compares two names. Both must come from `normalizeMatchText`. */
function scoreNames(wanted: string, name: string): number {
  if (!wanted || !name) return 0;
  if (wanted === name) return 1;
  if (name.length >= 4 && (wanted.includes(name) || name.includes(wanted))) return CONTAINED;
  const [words, others] = [new Set(wanted.split(" ")), new Set(name.split(" "))];
  const shared = [...words].filter((word) => others.has(word));
  return shared.length / Math.max(words.size, others.size);
}
