import { sanitizeMultilineText, toLowerText } from "../../core/rules/text";
import { ADDON_WORD, parseCatalogPrice, WRITTEN_PRICE } from "./catalogPrice";
import type { CatalogImportAddon, CatalogImportVariant } from "./importResult";
import { collapseText, createImportId } from "./importText";

/** The words that introduce a list of variants, by the type that the variants get. */
const HEADINGS = {
  Color: String.raw`color(?:es?)?(?:\s+disponibles?)?`,
  Talla: String.raw`(?:tallas?|tamaño)(?:\s+disponibles?)?`,
  Capacidad: "(?:capacidades?|presentaciones?)",
  Material: "materiales?",
  Modelo: "modelos?",
};
const ANY_HEADING = String.raw`(?:${Object.values(HEADINGS).join("|")})\s*:`;
/** A list ends with its sentence or line, or where the next list begins. A dot inside an amount doesn't end it. */
const VALUES = String.raw`(?:(?!${ANY_HEADING})(?:[^.;\n]|\.(?=\d))){2,180}`;
const VARIANT_LISTS = Object.entries(HEADINGS).map(([type, heading]) => ({
  type,
  list: new RegExp(String.raw`${heading}\s*[:-]\s*(${VALUES})`, "gi"),
}));

const EXTRA_PRICE = new RegExp(String.raw`${WRITTEN_PRICE}|\+\s*\d.*`, "i");
/**
 * Reads the price of an option. Sizes and volumes are numbers too, so only an amount with a currency or a plus is a
 * price.
 */
const readExtraPrice = (text: string) => parseCatalogPrice(EXTRA_PRICE.exec(text)?.[0]).amount;

const PRICED = String.raw`\s*\$\s*(\d[\d.,]*)`;
const ADDON_PATTERNS = [
  // "Adicional: queso + $ 2.000", or without a price.
  String.raw`${ADDON_WORD}\p{L}*(?!\p{L})[:\s-]*([\p{L}\d][^$+]{1,99}?)(?:\s*(?:por|\+)?${PRICED})?(?=$|[,.](?!\d))`,
  // "Queso por $ 2.000", unless it is one of several sizes.
  String.raw`^(?!.*${ANY_HEADING})(?:.*\.\s)?([^.]{2,100}?)\s*(?:\+|por)${PRICED}`,
].map((pattern) => new RegExp(pattern, "iu"));

export function extractVariantsAndAddons(text: string): {
  variants: CatalogImportVariant[];
  addons: CatalogImportAddon[];
} {
  const lines = joinWrappedLists(sanitizeMultilineText(text, 6_000));
  return {
    variants: dropRepeated(findVariants(lines), ({ type, name }) => `${type}:${name}`),
    addons: dropRepeated(findAddons(lines), ({ name }) => name),
  };
}

/**
 * Joins lists that continue in the next line. There is a comma or a "y" at the break, or the next line has the price of
 * the last value.
 */
const joinWrappedLists = (lines: string) => lines.replace(/([,/|:]|\sy)\s*\n\s*|\s*\n\s*(?=y\s|\+)/gi, "$1 ");

function findVariants(lines: string): CatalogImportVariant[] {
  return VARIANT_LISTS.flatMap(({ type, list }) =>
    [...lines.matchAll(list)].flatMap(([detail, values = ""]) =>
      splitOptionList(values).map((value) => buildVariant(type, value, collapseText(detail))),
    ),
  );
}

function splitOptionList(text: string): string[] {
  // "$ 5,000" is one amount, and "36,38" are two sizes.
  const values = text.replace(/(\$\s?\d{1,3}),(?=\d{3}\b)/g, "$1.").split(/[,/|]|\sy(?=\s)/i);
  return values.map((value) => collapseText(value, 100)).filter(Boolean);
}

function buildVariant(type: string, value: string, detail: string): CatalogImportVariant {
  const price = readExtraPrice(value);
  return {
    id: createImportId("variant"),
    type,
    name: value.replace(/(?:\+|\bpor\b)\s*\$.*$/i, "").trim(),
    price,
    priceMode: price > 0 ? "adjustment" : "inherit",
    stock: 0,
    confidence: "medium",
    evidence: { source: "description", detail, confidence: "medium" },
  };
}

function findAddons(lines: string): CatalogImportAddon[] {
  // The dots between an add-on and its price aren't part of its name.
  const pieces = lines.split(/[\n;•|]+/).map((piece) => collapseText(piece.replaceAll("…", " "), 260));
  return pieces.flatMap((piece) => {
    for (const pattern of ADDON_PATTERNS) {
      const [match, name = "", amount] = pattern.exec(piece) ?? [];
      if (match) return [buildAddon(name, amount ? parseCatalogPrice(amount).amount : readExtraPrice(piece), piece)];
    }
    return [];
  });
}

function buildAddon(name: string, price: number, detail: string): CatalogImportAddon {
  const confidence = price > 0 ? "high" : "medium";
  return {
    id: createImportId("addon"),
    name: collapseText(name, 100),
    price,
    cost: 0,
    profit: price,
    type: "fixed",
    priceConfirmed: price > 0,
    confidence,
    evidence: { source: "description", detail, confidence },
  };
}

/** Removes repeated items. The first of each stays. */
export function dropRepeated<Item>(items: readonly Item[], describe: (item: Item) => string): Item[] {
  const seen = new Set<string>();
  return items.filter((item) => {
    const key = toLowerText(describe(item));
    const isNew = !seen.has(key);
    seen.add(key);
    return isNew;
  });
}
