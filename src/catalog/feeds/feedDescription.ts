/*
 * Composes the text that describes a product in a feed: the store's own words, then a numbered
 * list of variants and another of add-ons. Texts are cleaned one by one, empty parts disappear,
 * and the joined result is limited as a whole. Prices in both lists go through the same formatter.
 */
import { toFields } from "../../core/rules/cloudValues";
import { type CurrencySettings, formatMoney } from "../../core/rules/money";
import { asArray, firstText, sanitizeMultilineText } from "../../core/rules/text";
import { getAddonPrice } from "../../goods/model/productAddons";
import type { ProductAddon, ProductVariant } from "../../goods/model/productRecord";
import { readVariantType } from "../../goods/model/productVariants";
import { getSelectableVariants } from "../../goods/model/selectableVariants";
import { roundStock } from "../../goods/stock/availableStock";
import type { CatalogProduct } from "../snapshot/snapshotProducts";
import { cleanFeedText, LONGEST_DESCRIPTION } from "./feedText";

/**
 * Returns the store's description of a product, followed by its variants and add-ons, for which the networks have no
 * other field.
 */
export function buildFeedDescription(product: CatalogProduct, currency: CurrencySettings): string {
  const { name, description, descriptionHtml, addons } = product;
  const { richDescription } = toFields(product);
  // The order sets the priority, with the name as the last resort. Cleaning comes before the
  // choice, so a text that is empty once cleaned gives way to the next.
  const texts = [description, richDescription, descriptionHtml, name].map((text) =>
    cleanFeedText(text, LONGEST_DESCRIPTION),
  );
  const parts = [
    firstText(...texts),
    numberLines(
      "Variables disponibles:",
      getSelectableVariants(product).map((variant) => describeVariant(variant, currency)),
    ),
    numberLines(
      "Adicionales que puedes agregar a tu producto:",
      asArray(addons).map((addon) => describeAddon(addon, currency)),
    ),
  ];
  // The limit applies again because the lists are added to a text that may already have the full
  // length.
  return sanitizeMultilineText(parts.filter(Boolean).join("\n\n"), LONGEST_DESCRIPTION);
}

function numberLines(title: string, texts: readonly string[]): string {
  // Empty texts go before the numbering, so it has no gaps: "A", "" and "B" become "1. A" and "2.
  // B". If nothing is left, the title is omitted too.
  const lines = texts.filter(Boolean).map((text, place) => `${place + 1}. ${text}`);
  return lines.length > 0 ? [title, ...lines].join("\n") : "";
}

function describeVariant(variant: ProductVariant, currency: CurrencySettings): string {
  const { name, price, stock } = variant;
  const label = [cleanFeedText(readVariantType(variant), 80), cleanFeedText(name, 120)].filter(Boolean).join(": ");
  const units = roundStock(Number(stock));
  // Parts that don't apply are false or empty and drop out: "Talla: M" without a price but with 3
  // units gives "Talla: M - stock 3".
  return [
    label,
    Number(price) > 0 && formatFeedMoney(Number(price), currency),
    units > 0 && Number.isFinite(units) && `stock ${units}`,
  ]
    .filter(Boolean)
    .join(" - ");
}

function describeAddon(addon: ProductAddon, currency: CurrencySettings): string {
  const name = cleanFeedText(addon.name, 120);
  const price = getAddonPrice(addon);
  // An add-on without a name gives an empty text, which numberLines skips. One without a positive
  // price stays listed, with a note instead of an amount.
  return name && `${name} - ${price > 0 ? formatFeedMoney(price, currency) : "precio personalizado"}`;
}

/**
 * Passes the currency's code as the symbol and leaves the other settings as they are.
 */
const formatFeedMoney = (amount: number, { currencyCode, ...decimals }: CurrencySettings) =>
  formatMoney(amount, { symbol: currencyCode, ...decimals });
