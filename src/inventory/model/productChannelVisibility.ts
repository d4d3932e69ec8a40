import { asArray, toLowerText } from "../../core/rules/text";
import type { InventoryProduct } from "./productRecord";

/** Where a product can be hidden, one by one. The store's own catalog is "quorvi". */
const CHANNEL_LABELS = {
  whatsapp: "WhatsApp",
  quorvi: "Catalogo Quorvi",
  mercadolibre: "Mercado Libre",
  "google-merchant": "Google Merchant",
} as const;

type VisibilityChannel = keyof typeof CHANNEL_LABELS;
type ShownProduct = Pick<InventoryProduct, "hiddenCatalogChannels" | "hiddenFromCatalog">;

const channels = Object.keys(CHANNEL_LABELS) as VisibilityChannel[];

function getProductHiddenChannels(product: ShownProduct): VisibilityChannel[] {
  const hidden = asArray(product.hiddenCatalogChannels).map((channel) => toLowerText(channel).trim());
  return channels.filter(
    (channel) => hidden.includes(channel) || (channel === "quorvi" && product.hiddenFromCatalog === true),
  );
}

export function isProductHiddenInAnyChannel(product: ShownProduct): boolean {
  return getProductHiddenChannels(product).length > 0;
}

/** "Oculto en WhatsApp, Mercado Libre", or nothing for what is shown everywhere. */
export function getHiddenChannelsLabel(product: ShownProduct): string {
  const labels = getProductHiddenChannels(product).map((channel) => CHANNEL_LABELS[channel]);
  return labels.length ? `Oculto en ${labels.join(", ")}` : "";
}
