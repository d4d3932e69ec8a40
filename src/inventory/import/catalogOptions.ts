import { sanitizeMultilineText, toLowerText } from "../../core/rules/text";
import { ADDON_WORD, parseCatalogPrice, WRITTEN_PRICE } from "./catalogPrice";
import type { CatalogImportAddon, CatalogImportVariant } from "./importResult";
import { collapseText, createImportId } from "./importText";

/** What introduces a list of variants, by the type that they get. */
const HEADINGS = {
  Color: String.raw`color(?:es?)?(?:\s+disponibles?)?`,
  Talla: String.raw`(?:tallas?|tamaño)(?:\s+disponibles?)?`,
  Capacidad: "(?:capacidades?|presentaciones?)",
  Material: "materiales?",
  Modelo: "modelos?",
};
const ANY_HEADING = String.raw`(?:${Object.values(HEADINGS).join("|")})\s*:`;
/** Up to the end of the sentence or line, or to the next list. A dot inside an amount ends nothing. */
const VALUES = String.raw`(?:(?!${ANY_HEADING})(?:[^.;\n]|\.(?=\d))){2,180}`;
const VARIANT_LISTS = Object.entries(HEADINGS).map(([type, heading]) => ({
  type,
  list: new RegExp(String.raw`${heading}\s*[:-]\s*(${VALUES})`, "gi"),
}));

const EXTRA_PRICE = new RegExp(String.raw`${WRITTEN_PRICE}|\+\s*\d.*`, "i");
/** Sizes and volumes are numbers too: only what says so is a price. */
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

/** A list goes on in the next line where a comma or an "y" stands at the break, or what its last value costs. */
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
  // The dots between an extra and its price are no part of its name.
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

/** The first of each stays. */
export function dropRepeated<Item>(items: readonly Item[], describe: (item: Item) => string): Item[] {
  const seen = new Set<string>();
  return items.filter((item) => {
    const key = toLowerText(describe(item));
    const isNew = !seen.has(key);
    seen.add(key);
    return isNew;
  });
}
