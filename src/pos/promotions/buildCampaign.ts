import { formatMoney } from "../../core/rules/money";
import { roundAmount } from "../../core/rules/recordAmounts";
import { type CampaignProducts, getCampaignProductPrice } from "./campaignProducts";
import { MAX_CAMPAIGNS, normalizePromotionCampaign, type PromotionCampaign } from "./promotionCampaigns";
import { type CampaignDraft, keepKnownProducts, nothingExcluded } from "./promotionDraft";

const SHORTEST_CODE = 3;

interface CampaignSurroundings {
  products: CampaignProducts;
  /** The store's, among them perhaps this one as it was. */
  campaigns: readonly PromotionCampaign[];
  /** The id for a new campaign. It stays the same for each attempt to save it. */
  newId: string;
}

/** Makes a campaign of what was typed, and lists its faults. With a fault, nothing may be saved. */
export function buildCampaign(
  written: CampaignDraft,
  { products, campaigns, newId }: CampaignSurroundings,
): { campaign: PromotionCampaign; fault?: string } {
  const draft = keepKnownProducts(written, products);
  const now = new Date().toISOString();
  const campaign = normalizePromotionCampaign({
    ...draft,
    ...(draft.type === "fixed_price" && nothingExcluded),
    id: draft.id || newId,
    createdAt: draft.createdAt || now,
    updatedAt: now,
  });
  const fault = findFault(draft, products) ?? findCodeFault(campaign, campaigns) ?? findPlaceFault(campaign, campaigns);
  return { campaign, fault };
}

function findFault(draft: CampaignDraft, products: CampaignProducts): string | undefined {
  const { name, type, scope, productIds, categoryId, startsAt, endsAt } = draft;
  if (!name.trim()) return "Escribe un nombre para identificar la campaña.";
  if (scope === "products" && productIds.length === 0) {
    return "Selecciona al menos un producto o cambia el alcance a todos.";
  }
  const priceFault = type === "fixed_price" ? findPriceFault(draft, products) : findPercentageFault(draft.percentage);
  if (priceFault) return priceFault;
  if (scope === "category" && !categoryId) return "Selecciona la categoría a la que aplica la campaña.";
  if (startsAt && endsAt && endsAt < startsAt) return "La fecha final no puede ser anterior al inicio.";
  return undefined;
}

/** Why a campaign can't take off this much; empty if it can. 125 % would count as 100 %, and the goods would be given away. */
export function findPercentageFault(typed: string): string {
  const percentage = Number(typed);
  const isOffered = Number.isInteger(percentage) && percentage >= 1 && percentage <= 100;
  return isOffered ? "" : "Escribe un porcentaje de 1 a 100, sin decimales.";
}

function findPriceFault({ productPrices }: CampaignDraft, products: CampaignProducts): string | undefined {
  for (const { productId, promotionalPrice } of productPrices) {
    const product = products.get(productId);
    const regularPrice = getCampaignProductPrice(product ?? {});
    if (regularPrice === 0) return `${product?.name || "Uno de los productos"} no tiene un precio de venta válido.`;
    const price = roundAmount(promotionalPrice);
    if (price <= 0 || price >= regularPrice) {
      const limit = `mayor que cero y menor que ${formatMoney(regularPrice)}`;
      return `El precio promocional de ${product?.name || "cada producto"} debe ser ${limit}.`;
    }
  }
  return undefined;
}

function findCodeFault({ id, requiresCode, code }: PromotionCampaign, campaigns: readonly PromotionCampaign[]) {
  if (!requiresCode) return undefined;
  const shortage = findShortage(code);
  if (shortage) return shortage;
  const isTaken = campaigns.some((other) => other.id !== id && other.requiresCode && other.code === code);
  return isTaken ? "Ya existe una campaña con ese código." : undefined;
}

/** Why the code is too easy to guess; empty if it is long enough. */
export const findShortage = (code: string): string =>
  code.length < SHORTEST_CODE ? "El código debe tener al menos 3 letras o números." : "";

/** Checks that there is room for another campaign. Another device can take the last place while somebody types here. */
function findPlaceFault({ id }: PromotionCampaign, campaigns: readonly PromotionCampaign[]) {
  const hasPlace = campaigns.length < MAX_CAMPAIGNS || campaigns.some((other) => other.id === id);
  return hasPlace ? undefined : `Ya hay ${MAX_CAMPAIGNS} campañas. Borra una para guardar esta.`;
}
