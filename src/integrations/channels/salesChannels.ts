import type { StatusTone } from "../../ui/controls/statusTones";

/** The places where a store can sell besides its own counter and catalog. */
export type SalesChannelId = "mercadolibre" | "meta" | "google-merchant" | "tiktok-shop" | "amazon" | "etsy" | "ebay";

/** The labels for what a channel can do. */
const CAPABILITY_LABELS = {
  catalog_feed: "Feed de catalogo",
  direct_publishing: "Publicacion",
  inventory_sync: "Inventario",
  order_import: "Pedidos",
  returns: "Devoluciones",
  financial_reconciliation: "Conciliacion",
};

type Capability = keyof typeof CAPABILITY_LABELS;

export const channelAvailability = {
  available: { label: "Disponible", tone: "success" },
  manual_setup: { label: "Configuracion guiada", tone: "info" },
  pilot: { label: "Piloto estable", tone: "warning" },
  planned: { label: "Proximamente", tone: "neutral" },
} as const satisfies Record<string, { label: string; tone: StatusTone }>;

interface SalesChannelEntry {
  id: SalesChannelId;
  name: string;
  /** The short text on the channel's tile. */
  shortName: string;
  description: string;
  capabilities: readonly Capability[];
}

const SALES_CHANNELS: readonly SalesChannelEntry[] = [
  {
    id: "mercadolibre",
    name: "Mercado Libre",
    shortName: "ML",
    description: "Publicaciones, inventario, pedidos, devoluciones y conciliacion desde Quorvi.",
    capabilities: ["direct_publishing", "inventory_sync", "order_import", "returns", "financial_reconciliation"],
  },
  {
    id: "meta",
    name: "Meta y WhatsApp Business",
    shortName: "Meta",
    description: "Feed programable para Commerce Manager, Facebook, Instagram y WhatsApp Business.",
    capabilities: ["catalog_feed"],
  },
  {
    id: "google-merchant",
    name: "Google Merchant",
    shortName: "Google",
    description: "Feed de productos para Merchant Center y superficies comerciales de Google.",
    capabilities: ["catalog_feed"],
  },
  {
    id: "tiktok-shop",
    name: "TikTok Shop",
    shortName: "TikTok",
    description: "Publicacion, inventario y pedidos cuando el programa este disponible para la tienda.",
    capabilities: [],
  },
  {
    id: "amazon",
    name: "Amazon",
    shortName: "Amazon",
    description: "Conector futuro sujeto a region, cuenta de vendedor y certificacion.",
    capabilities: [],
  },
  {
    id: "etsy",
    name: "Etsy",
    shortName: "Etsy",
    description: "Conector futuro para comercios compatibles con el modelo de Etsy.",
    capabilities: [],
  },
  {
    id: "ebay",
    name: "eBay",
    shortName: "eBay",
    description: "Conector futuro sujeto a disponibilidad comercial y certificacion.",
    capabilities: [],
  },
];

export type FeedChannelId = Extract<SalesChannelId, "meta" | "google-merchant">;

/** Returns true for channels that fetch the store's products themselves. */
export const isFeedChannel = (id: string): id is FeedChannelId => id === "meta" || id === "google-merchant";

interface ChannelSwitches {
  /** True when this store may sell on Mercado Libre and the person may see its state. */
  mercadoLibreEnabled: boolean;
  googleFeedAllowed: boolean;
}

/** A channel with its state for this store. */
export interface SalesChannel extends Omit<SalesChannelEntry, "capabilities"> {
  capabilityLabels: readonly string[];
  availability: keyof typeof channelAvailability;
  canOpen: boolean;
  /** True for a channel that is shown but can't be used by anybody yet. Its button tells why. */
  isLocked: boolean;
}

export function listSalesChannels(switches: ChannelSwitches): SalesChannel[] {
  return SALES_CHANNELS.map(({ capabilities, ...channel }) => ({
    ...channel,
    capabilityLabels: capabilities.map((capability) => CAPABILITY_LABELS[capability]),
    ...resolveChannel(channel.id, switches),
  }));
}

/**
 * Returns the channel to open, or undefined for one that this store doesn't have. Then the list of all channels is
 * shown.
 */
export function findOpenChannel(channels: readonly SalesChannel[], id: string): SalesChannel | undefined {
  return channels.find((channel) => channel.canOpen && channel.id === id);
}

const PLANNED = { availability: "planned", canOpen: false, isLocked: false } as const;
const GUIDED = { availability: "manual_setup", canOpen: true, isLocked: false } as const;

function resolveChannel(
  id: SalesChannelId,
  { mercadoLibreEnabled, googleFeedAllowed }: ChannelSwitches,
): Pick<SalesChannel, "availability" | "canOpen" | "isLocked"> {
  if (id === "mercadolibre" && mercadoLibreEnabled) return { ...GUIDED, availability: "pilot" };
  if (id === "google-merchant" && !googleFeedAllowed) return { ...PLANNED, isLocked: true };
  return isFeedChannel(id) ? GUIDED : PLANNED;
}
