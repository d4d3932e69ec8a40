import { formatMoney } from "../../core/rules/money";
import { getAddonKey, getAddonPrice } from "../../goods/model/productAddons";
import type { ProductAddon } from "../../goods/model/productRecord";
import type { CartLine } from "../../sales/records/cartLine";

/** A row under a line's name: something that was chosen, or a discount. */
export interface SelectionRow {
  key: string;
  label: string;
  value: string;
}

/** Lines that come from a buyer's or a table's order may name their extras only. */
type QuotedLine = Omit<Partial<CartLine>, "cost"> & { addonNames?: readonly string[] };

export function buildCartLineSelectionRows(line: QuotedLine): SelectionRow[] {
  const { variantId, variantName } = line;
  const extras = collectExtras(line).map(({ key, name, description, price }) => ({
    key: `addon:${key}`,
    label: `Opcional: ${name || "Opcional"}${description ? ` - ${description}` : ""}`,
    value: price > 0 ? `+${formatMoney(price)} c/u` : "Incluido",
  }));
  if (!variantName) return extras;
  const variant = { key: `variant:${fold(variantId || variantName)}`, label: `Variante: ${variantName}`, value: "" };
  return [variant, ...extras];
}

interface Extra {
  key: string;
  /** False if it is only known by its name. */
  hasId: boolean;
  name: string;
  description: string;
  price: number;
}

type ExtraMention = ProductAddon & { description?: string; customDescription?: string };

/** A line tells of the same extra in several places: each adds what the ones before it left out. */
function collectExtras(line: QuotedLine): Extra[] {
  const { addonsSelected = [], addons = [], addonIds = [], customOptions = [], addonNames = [] } = line;
  const mentions: ExtraMention[] = [
    ...addonsSelected,
    ...addons.filter((addon) => addonIds.includes(getAddonKey(addon))),
    ...customOptions,
    ...addonNames.map((name) => ({ name })),
  ];
  const extras: Extra[] = [];
  for (const mention of mentions) {
    const extra = readExtra(mention);
    if (!extra.key) continue;
    const known = extras.find((other) => isSameExtra(other, extra));
    if (!known) {
      extras.push(extra);
      continue;
    }
    known.name ||= extra.name;
    known.description ||= extra.description;
    known.price ||= extra.price;
  }
  return extras;
}

function readExtra(mention: ExtraMention): Extra {
  return {
    key: fold(getAddonKey(mention)),
    hasId: Boolean(mention.id),
    name: mention.name,
    description: mention.customDescription || mention.description || "",
    price: getAddonPrice(mention),
  };
}

function isSameExtra(first: Extra, second: Extra): boolean {
  if (first.hasId && second.hasId) return first.key === second.key;
  return fold(first.name) === fold(second.name);
}

function fold(text: string): string {
  return text.trim().toLocaleLowerCase("es");
}
