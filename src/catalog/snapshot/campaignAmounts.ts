import { type Fields, toFields } from "../../core/rules/cloudValues";
import { roundTo } from "../../core/rules/rounding";
import { asArray } from "../../core/rules/text";
import type { PublicPromotionCampaign } from "../../pos/promotions/catalogPromotions";
import type { CatalogStoreSettings } from "./snapshotRecord";

/** For any page. */
const LARGEST_AMOUNT = 999_999_999;
const DECIMALS = [1, 2, 3, 4, 5, 6];

/**
 * A buyer's page that was installed before stores had cents refuses a whole catalog for one campaign with a price of 9,90. So it is
 * published as 99, and the currency says that campaigns are in tenths. Such a page finds that dearer than the product and shows no offer;
 * the cloud takes it off all the same. There are as few decimals as will do: most campaigns stay as every page reads them.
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

/** The campaigns of a store's record, or of a published catalog. */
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
