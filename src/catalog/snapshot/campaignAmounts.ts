import { type Fields, toFields } from "../../core/rules/cloudValues";
import { roundTo } from "../../core/rules/rounding";
import { asArray } from "../../core/rules/text";
import type { PublicPromotionCampaign } from "../../pos/promotions/catalogPromotions";
import type { CatalogStoreSettings } from "./snapshotRecord";

/** The largest amount that every version of the buyers' page accepts. */
const LARGEST_AMOUNT = 999_999_999;
const DECIMALS = [1, 2, 3, 4, 5, 6];

/**
 * Publishes the campaigns' amounts as whole numbers. Buyers' pages that were installed before stores had cents refuse a
 * whole catalog if one campaign has a price of 9,90. So it is published as 99, and the currency says that campaigns are
 * in tenths. Such an old page considers that more expensive than the product and shows no offer, but the cloud still
 * applies the discount. There are as few decimals as possible, so that most campaigns stay readable for every page.
 */
export function publishCampaignAmounts(settings: CatalogStoreSettings): CatalogStoreSettings {
  const { currency, promotionCampaigns } = settings;
  const amounts = promotionCampaigns.flatMap(({ minimumSubtotal, productPrices = [] }) => [
    minimumSubtotal,
    ...productPrices.map(({ promotionalPrice }) => promotionalPrice),
  ]);
  if (amounts.every(Number.isInteger)) return settings;
  const needed = DECIMALS.find((decimals) => amounts.every((amount) => roundTo(amount, decimals) === amount));
  const fitting = Math.floor(Math.log10(LARGEST_AMOUNT / Math.max(...amounts)));
  const campaignDecimals = Math.min(needed ?? 6, fitting);
  const scale = 10 ** campaignDecimals;
  return {
    ...settings,
    currency: { ...currency, campaignDecimals },
    promotionCampaigns: promotionCampaigns.map((campaign) =>
      changeAmounts(campaign, (amount) => Math.round(amount * scale)),
    ),
  };
}

/** Reads the campaigns of a store's record or of a published catalog, with their real amounts. */
export function readCampaignAmounts(campaigns: unknown, currency: Fields): unknown {
  const scale = 10 ** (Number(currency.campaignDecimals) || 0);
  if (scale === 1) return campaigns;
  return asArray(campaigns).map((campaign) =>
    changeAmounts(toFields(campaign) as unknown as PublicPromotionCampaign, (amount) => amount / scale),
  );
}

function changeAmounts(campaign: PublicPromotionCampaign, change: (amount: number) => number): PublicPromotionCampaign {
  const { minimumSubtotal, productPrices } = campaign;
  const prices = productPrices?.map((price) => ({ ...price, promotionalPrice: change(price.promotionalPrice) }));
  return { ...campaign, minimumSubtotal: change(minimumSubtotal), ...(prices && { productPrices: prices }) };
}
