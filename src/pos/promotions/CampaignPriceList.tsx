/*
 * Shows a row for each chosen product with its current price, a field for the new one and the
 * discount that follows from the two. It has no state: each keystroke sends the whole list with
 * one entry replaced, and the rows are drawn from the list that comes back. Prices stay as typed
 * text and become numbers only to work out the percentage.
 */
import { formatMoney } from "../../core/rules/money";
import { QuorviNumberInput } from "../../ui/controls/QuorviNumberInput";
import { LongList } from "../../ui/longList/LongList";
import { type CampaignProducts, getCampaignPricePercent, getCampaignProductPrice } from "./campaignProducts";
import type { CampaignDraft } from "./promotionDraft";

interface CampaignPriceListProps {
  prices: CampaignDraft["productPrices"];
  products: CampaignProducts;
  onChange: (prices: CampaignDraft["productPrices"]) => void;
}

/** The price of each chosen product during the campaign. */
export function CampaignPriceList({ prices, products, onChange }: CampaignPriceListProps) {
  // Builds a new array in the same order, so rows don't jump while somebody types. An id that
  // isn't in the list changes nothing.
  const setPrice = (productId: string, promotionalPrice: string) =>
    onChange(prices.map((entry) => (entry.productId === productId ? { productId, promotionalPrice } : entry)));
  return (
    <section aria-label="Precios promocionales" className="flex flex-col gap-1.5">
      <h3 className="font-medium text-small">Precios promocionales</h3>
      <LongList
        items={prices}
        readKey={({ productId }) => productId}
        className="max-h-80 rounded-control border border-line"
      >
        {({ productId, promotionalPrice }) => {
          // The map may have no such product. The row stays all the same, under a general name and
          // with the price worked out from an empty object.
          const product = products.get(productId);
          const regularPrice = getCampaignProductPrice(product ?? {});
          // An empty field counts as 0 here. Without a percentage the hint below is the same
          // either way, but it turns red only once something has been typed.
          const percent = getCampaignPricePercent(regularPrice, Number(promotionalPrice));
          return (
            <label className="grid grid-cols-[1fr_8.5rem] items-center gap-x-3 gap-y-1 border-line border-b px-3 py-2">
              <span className="min-w-0">
                <span className="block truncate font-medium">{product?.name || "Producto"}</span>
                <span className="block truncate text-muted text-small tabular-nums">
                  Actual {formatMoney(regularPrice)}
                </span>
              </span>
              <QuorviNumberInput
                isMoney
                aria-label={`Nuevo precio de ${product?.name || "Producto"}`}
                placeholder="Nuevo precio"
                value={promotionalPrice}
                onChange={({ target }) => setPrice(productId, target.value)}
              />
              <span
                className={`col-span-2 truncate text-small ${percent || !promotionalPrice ? "text-muted" : "text-bad"}`}
              >
                {percent ? `Quorvi aplicará ${percent}% de descuento.` : "Debe ser menor al precio actual."}
              </span>
            </label>
          );
        }}
      </LongList>
    </section>
  );
}
