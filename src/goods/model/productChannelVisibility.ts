import { asArray, toLowerText } from "../../core/rules/text";
import type { InventoryProduct, ProductPatch } from "./productRecord";

export type VisibilityChannel = "whatsapp" | "quorvi" | "mercadolibre" | "google-merchant";

/** The channels in which a product can be hidden. The store's own catalog is "quorvi". */
export const PRODUCT_VISIBILITY_CHANNEL_OPTIONS: readonly { id: VisibilityChannel; label: string }[] = [
  { id: "whatsapp", label: "WhatsApp" },
  { id: "quorvi", label: "Catalogo Quorvi" },
  { id: "mercadolibre", label: "Mercado Libre" },
  { id: "google-merchant", label: "Google Merchant" },
];

type ShownProduct = Pick<InventoryProduct, "hiddenCatalogChannels" | "hiddenFromCatalog">;

const normalizeChannel = (channel: unknown) => toLowerText(channel).trim();

/** The channels that exist, each once, however older records wrote them. */
function normalizeHiddenChannels(hiddenChannels: readonly unknown[]): VisibilityChannel[] {
  const ids = new Set(hiddenChannels.map(normalizeChannel));
  return [...ids].filter((id): id is VisibilityChannel =>
    PRODUCT_VISIBILITY_CHANNEL_OPTIONS.some((channel) => channel.id === id),
  );
}

/** Older records only say whether the store's own catalog shows the product. */
export function getProductHiddenChannels({
  hiddenCatalogChannels,
  hiddenFromCatalog,
}: ShownProduct): VisibilityChannel[] {
  const hidden: unknown[] = asArray(hiddenCatalogChannels);
  return normalizeHiddenChannels(hiddenFromCatalog === true ? [...hidden, "quorvi"] : hidden);
}

export function isProductHiddenInChannel(product: ShownProduct, channel: string): boolean {
  return getProductHiddenChannels(product).some((hidden) => hidden === normalizeChannel(channel));
}

export function isProductHiddenInAnyChannel(product: ShownProduct): boolean {
  return getProductHiddenChannels(product).length > 0;
}

/** "Oculto en WhatsApp, Mercado Libre", or nothing for what is shown everywhere. */
export function getHiddenChannelsLabel(product: ShownProduct): string {
  const hidden = getProductHiddenChannels(product);
  const labels = PRODUCT_VISIBILITY_CHANNEL_OPTIONS.filter(({ id }) => hidden.includes(id)).map(({ label }) => label);
  return labels.length ? `Oculto en ${labels.join(", ")}` : "";
}

/** The fields that hide a product in these channels, and show it in all others. */
export function buildProductVisibilityPatch({
  hiddenChannels,
  updatedAt = new Date().toISOString(),
}: {
  hiddenChannels: readonly unknown[];
  updatedAt?: string;
}) {
  const hidden = normalizeHiddenChannels(hiddenChannels);
  return {
    hiddenCatalogChannels: hidden,
    hiddenFromCatalog: hidden.includes("quorvi"),
    catalogVisibilityUpdatedAt: updatedAt,
    updatedAt,
  } satisfies ProductPatch;
}
