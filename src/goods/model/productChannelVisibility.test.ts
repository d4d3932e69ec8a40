/*
 * Checks how a product's hidden channels are read from its record, shown as a label and written
 * back, including the older flag that only covers the store's own catalog.
 */
import { expect, test } from "vitest";
import {
  buildProductVisibilityPatch,
  getHiddenChannelsLabel,
  getProductHiddenChannels,
  isProductHiddenInChannel,
} from "./productChannelVisibility";

// Channels are trimmed, put in lower case and listed once, and the unknown "gone" is dropped. The
// ids keep the record's order, but the label follows the order of the channel options, so WhatsApp
// is named first.
test.each([
  { product: {}, hidden: [], label: "" },
  { product: { hiddenFromCatalog: true }, hidden: ["quorvi"], label: "Oculto en Catalogo Quorvi" },
  {
    product: { hiddenCatalogChannels: [" Google-Merchant", "WHATSAPP", "whatsapp", "gone"], hiddenFromCatalog: false },
    hidden: ["google-merchant", "whatsapp"],
    label: "Oculto en WhatsApp, Google Merchant",
  },
])("$product is hidden in $hidden", ({ product, hidden, label }) => {
  expect(getProductHiddenChannels(product)).toEqual(hidden);
  expect(getHiddenChannelsLabel(product)).toBe(label);
  expect(isProductHiddenInChannel(product, " WhatsApp")).toBe(label.includes("WhatsApp"));
});

test.each([
  { hiddenChannels: [], hiddenFromCatalog: false },
  { hiddenChannels: ["mercadolibre", "quorvi"], hiddenFromCatalog: true },
])("hiding a product in $hiddenChannels also tells older devices about the store's catalog", (visibility) => {
  const updatedAt = "2026-03-05T10:00:00.000Z";
  // The old flag is true only if "quorvi" is among the hidden channels, and both times are the
  // same.
  expect(buildProductVisibilityPatch({ ...visibility, updatedAt })).toEqual({
    hiddenCatalogChannels: visibility.hiddenChannels,
    hiddenFromCatalog: visibility.hiddenFromCatalog,
    catalogVisibilityUpdatedAt: updatedAt,
    updatedAt,
  });
});
