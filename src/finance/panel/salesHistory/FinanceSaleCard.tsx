/*
 * Shows one sale as a card whose whole heading is a button that opens and closes its details. The
 * card keeps no state: the parent says whether it is expanded and is told the sale's id on a
 * click. The heading gives total, date, number, buyer and seller, with the channel below them in
 * restaurants and the shipping elsewhere. Cost, profit and items appear only once it is open.
 */
import { ChevronDown } from "lucide-react";
import { memo } from "react";
import { formatMoney } from "../../../core/rules/money";
import { toAmount } from "../../../core/rules/recordAmounts";
import { getSaleItemsCost, getSaleNetProfit } from "../../../core/rules/saleFinance";
import { firstText, toValidDate } from "../../../core/rules/text";
import { CopyableOrderNumber } from "../../../ui/feedback/CopyableText";
import type { FinanceSale } from "../../records/financeRecord";
import { AmountTiles } from "../dialogs/AmountTiles";
import { getRestaurantChannelLabel } from "../restaurantChannels";
import { SaleItemLines } from "./SaleItemLines";
import type { SaleEntryProps } from "./saleEntry";
import { getBuyerName, getSaleNumber, getSaleTexts, joinCity, readShipping } from "./saleTexts";

/** A sale in the history, on screens that are too narrow for the table. */
export const FinanceSaleCard = memo(function FinanceSaleCard(props: SaleEntryProps) {
  // Since the card is memoized, it renders again only when one of these props changes. Callbacks
  // that the parent creates anew on each render would undo that for the whole list.
  const { sale, restaurantMode, isExpanded, onToggle, onOpenSale, showNotification } = props;
  // The wording depends on the mode. The texts for cost and profit also become the keys of the
  // amounts below, so they must differ, or one tile would replace the other.
  const texts = getSaleTexts(restaurantMode);
  // The costs and profit are worked out inside the expanded part, so a closed card doesn't
  // calculate them.
  return (
    <article className="rounded-card border border-line bg-surface">
      <button
        type="button"
        aria-expanded={isExpanded}
        onClick={() => onToggle(sale.id)}
        className="flex w-full items-start gap-3 rounded-card p-3 text-left hover:bg-surface-2"
      >
        <span className="flex min-w-0 flex-1 flex-col">
          <span className="flex items-baseline justify-between gap-3 tabular-nums">
            <span className="font-semibold text-input">{formatMoney(toAmount(sale.total))}</span>
            <span className="text-muted text-small">
              {toValidDate(sale.date || sale.createdAt).toLocaleDateString()}
            </span>
          </span>
          <CopyableOrderNumber
            value={getSaleNumber(sale)}
            showNotification={showNotification}
            className="wrap-anywhere text-small tabular-nums"
          />
          <span className="truncate">
            {getBuyerName(sale, restaurantMode)} - {firstText(sale.sellerName) || "-"}
          </span>
          <span className="truncate text-muted text-small">
            {restaurantMode ? getRestaurantChannelLabel(sale) : describeShipping(sale)}
          </span>
        </span>
        <ChevronDown size={18} aria-hidden className={`mt-0.5 shrink-0 text-muted ${isExpanded ? "rotate-180" : ""}`} />
      </button>
      {isExpanded && (
        <div className="flex flex-col gap-3 border-line border-t p-3">
          <AmountTiles
            amounts={{
              [texts.cost]: getSaleItemsCost(sale),
              [texts.profit]: getSaleNetProfit(sale),
            }}
          />
          <SaleItemLines sale={sale} onOpenSale={onOpenSale} />
        </div>
      )}
    </article>
  );
});

/**
 * Used only outside restaurant mode, where the line shows the channel instead.
 */
function describeShipping(sale: FinanceSale): string {
  const { isEnabled, amount, city } = readShipping(sale);
  // The switch decides, not the amount: a sale with shipping turned off reads "Sin envío" whatever
  // amount or city it holds.
  return isEnabled ? `Envío ${joinCity(amount, city)}` : "Sin envío";
}
