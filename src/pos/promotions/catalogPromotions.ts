/*
 * Turns campaigns into what the public catalog shows: a product's reduced price, the notices of
 * the day, the list to publish and the answer to a typed code. Prices come from
 * `evaluatePromotionCampaigns`, always asked for the catalog channel, and its status is what
 * `getPromotionCodeMessage` puts into words. The published list leaves dates unchecked, while the
 * notices check them at the moment of reading.
 */
import { subtractAmount, toAmount } from "../../core/rules/recordAmounts";
import { getPromotionCampaignAvailability, type PromotionOccasion, type PromotionStatus } from "./campaignDiscount";
import { normalizePromotionCampaigns, type PromotionCampaign } from "./promotionCampaigns";
import { evaluatePromotionCampaigns, type PromotionEvaluation } from "./promotionEvaluation";
import type { PromotionItem } from "./promotionLine";

/** The reduced price of a product in the public catalog. */
export interface ProductCatalogOffer
  extends Pick<PromotionCampaign, "id" | "name" | "code" | "type" | "requiresCode" | "percentage"> {
  /** "Oferta -20%" */
  badge: string;
  regularPrice: number;
  /**
   * The regular price less the savings: 10,000 with 20 % off gives 8,000.
   */
  price: number;
  savings: number;
}

interface OfferOptions {
  campaigns: unknown;
  limit?: number;
  product: PromotionItem;
  /** The code as the buyer typed it. */
  code?: unknown;
  now?: PromotionOccasion["now"];
  /** Shows the price that a code of an announced campaign would give, before the buyer types it. */
  previewCodeRequired?: boolean;
}

/**
 * Prices a single unit, whatever quantity the product carries, because the 1 is set after the
 * spread. Null means that there is no reduction to show.
 */
export function getProductCatalogOffer({
  product,
  previewCodeRequired,
  ...options
}: OfferOptions): ProductCatalogOffer | null {
  const { status, campaign, code, discountAmount } = evaluatePromotionCampaigns({
    ...options,
    channel: "catalog",
    items: [{ ...product, quantity: 1 }],
    allowCodeRequiredPreview: previewCodeRequired,
  });
  // Only a missing `price` falls back to `unitPrice`. A price of 0 stays 0, which leaves no
  // savings and so no offer.
  const regularPrice = toAmount(product.price ?? product.unitPrice);
  const savings = Math.min(regularPrice, discountAmount);
  if (status !== "applied" || !campaign || savings === 0) return null;
  // `code` is left out here on purpose of the result's shape: the offer carries the one from the
  // evaluation.
  const { id, name, type, requiresCode, percentage } = campaign;
  return {
    id,
    name,
    code,
    type,
    requiresCode,
    percentage,
    badge: `Oferta -${percentage}%`,
    regularPrice,
    price: subtractAmount(regularPrice, savings),
    savings,
  };
}

/**
 * A missing offer and a null one both count as savings of 0. The items that remain keep their
 * order.
 */
export function filterPromotedItems<
  Item extends { promotionPresentation?: Pick<ProductCatalogOffer, "savings"> | null },
>(items: readonly Item[]): Item[] {
  return items.filter(({ promotionPresentation }) => (promotionPresentation?.savings ?? 0) > 0);
}

interface ListOptions {
  limit?: number;
  now?: PromotionOccasion["now"];
}

/** The campaigns that the catalog announces today, however one pays. */
export function getCatalogPromotionNotices(campaigns: unknown, { limit, now }: ListOptions = {}): PromotionCampaign[] {
  // The limit goes to the normalization, before the filter, so it doesn't count announced
  // campaigns alone. No payment method is given, which keeps campaigns that exclude cash on
  // delivery among the notices.
  return normalizePromotionCampaigns(campaigns, { limit }).filter(
    (campaign) =>
      campaign.showCatalogNotice &&
      getPromotionCampaignAvailability(campaign, { channel: "catalog", now }) === "available",
  );
}

export interface PublicPromotionCampaign extends Omit<PromotionCampaign, "channels" | "createdAt" | "updatedAt"> {
  channels: { catalog: true };
}

/** The campaigns in the published catalog. Their codes are hidden before anybody can read it, see `hiddenCodes`. */
export function buildCatalogPromotionCampaigns(
  campaigns: unknown,
  { limit }: { limit?: number } = {},
): PublicPromotionCampaign[] {
  // A campaign that starts tomorrow is published today, so whoever reads the list has to check its
  // dates. Only the fields named in the `map` are dropped: a field added to `PromotionCampaign` is
  // published too unless it is taken out there.
  return normalizePromotionCampaigns(campaigns, { limit })
    .filter(({ status, channels }) => status === "active" && channels.catalog)
    .map(({ createdAt, updatedAt, ...campaign }) => ({ ...campaign, channels: { catalog: true } }));
}

/**
 * Statuses without an entry, such as `no_discount`, get the general answer of
 * `getPromotionCodeMessage`. The keys are optional, so a new status compiles without a text of its
 * own.
 */
const CODE_REFUSALS: { [Status in PromotionStatus]?: string } = {
  invalid_code: "El código no existe o ya no está disponible.",
  paused: "Este código está pausado.",
  not_started: "Este código aún no ha iniciado.",
  expired: "Este código ya venció.",
  minimum_not_met: "Agrega más productos elegibles para alcanzar la compra mínima.",
  no_eligible_products: "El código no aplica a los productos actuales.",
  channel_unavailable: "El código no está disponible en este canal.",
  payment_method_excluded: "El código no aplica para pagos contra entrega.",
};

/**
 * The campaign is optional because only the "applied" message uses it, and that one says
 * "descuento" when there is no name.
 */
type CodeVerdict = Pick<PromotionEvaluation, "status"> & Partial<Pick<PromotionEvaluation, "campaign">>;

export function getPromotionCodeMessage({ status, campaign }: CodeVerdict): string {
  if (status === "applied") return `Código aplicado: ${campaign?.name || "descuento"}.`;
  return CODE_REFUSALS[status] ?? "No fue posible aplicar el código.";
}
