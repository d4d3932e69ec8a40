/*
 * Draws one sale as table cells, and supplies the column template and headings that go with them.
 * The three must stay in step: nine columns, nine headings and nine cells in the same order, with
 * the unfolded detail spanning the full width below. The row doesn't remember whether it is
 * unfolded: a press reports the sale's id through onToggle, and the answer comes back as
 * isExpanded.
 */
import { memo } from "react";
import { formatMoney, formatPercent } from "../../../core/rules/money";
import { toAmount } from "../../../core/rules/recordAmounts";
import { getSaleItemsCost, getSaleNetProfit } from "../../../core/rules/saleFinance";
import { asArray, firstText, toValidDate } from "../../../core/rules/text";
import { CopyableOrderNumber } from "../../../ui/feedback/CopyableText";
import { WholeText } from "../../../ui/feedback/WholeText";
import type { FinanceSale } from "../../records/financeRecord";
import { AmountTiles } from "../dialogs/AmountTiles";
import { getRestaurantChannelLabel } from "../restaurantChannels";
import { SaleItemLines } from "./SaleItemLines";
import type { SaleEntryProps } from "./saleEntry";
import { getBuyerName, getSaleNumber, getSaleTexts, joinCity, readShipping } from "./saleTexts";

/** The columns of the headings and of each row. The first is wide enough for a sale's number on one line. */
export const SALE_COLUMNS =
  "grid grid-cols-[minmax(8rem,1.2fr)_minmax(0,1.5fr)_minmax(0,1.4fr)_minmax(0,1fr)_minmax(0,1.3fr)_minmax(0,1.2fr)_3.5rem_6rem_6.5rem] items-center gap-x-3 px-3";

/**
 * Restaurants get the short "Cuenta" here, since their word for the customer, "Comensal /
 * cliente", is the longer one used by the filter. The shipping heading also changes with the mode,
 * to match the cell that then shows a channel.
 */
export function listSaleHeadings(restaurantMode: boolean): string[] {
  const { customer, seller, shipping, items } = getSaleTexts(restaurantMode);
  return [
    ...["# Pedido", "Fecha", restaurantMode ? "Cuenta" : customer, seller, "Pago", shipping, items],
    ...["Descuento", "Total"],
  ];
}

/** The cells of a sale in the history. A press anywhere in the row unfolds its detail, which lies in the last cell. */
export const FinanceSaleTableRow = memo(function FinanceSaleTableRow(props: SaleEntryProps) {
  // Being memoised, a row is drawn again only when one of its props changes. That works as long as
  // the callbacks keep their identity between renders, which SalesHistoryDialog sees to with
  // useCallback.
  const { sale, restaurantMode, isExpanded, onToggle, showNotification } = props;
  // Converted once, because the cell both tests and formats it: a discount of zero shows as a dash
  // and not as "-$ 0".
  const discount = toAmount(sale.discountAmount);
  return (
    <>
      <td className="py-2">
        <button
          type="button"
          aria-expanded={isExpanded}
          onClick={() => onToggle(sale.id)}
          className="wrap-anywhere min-h-9 text-left font-medium tabular-nums after:absolute after:inset-x-0 after:top-0 after:h-full"
        >
          <CopyableOrderNumber
            value={getSaleNumber(sale)}
            showHash={false}
            showNotification={showNotification}
            // Lies above the row's own button, so that a long press reaches the number.
            className="relative z-1"
          />
        </button>
      </td>
      <td className="text-small tabular-nums">{toValidDate(sale.date || sale.createdAt).toLocaleString()}</td>
      <td className="line-clamp-2">{getBuyerName(sale, restaurantMode)}</td>
      <td className="truncate">{firstText(sale.sellerName) || "-"}</td>
      <td className="truncate">{firstText(sale.paymentMethod) || "-"}</td>
      <td className="line-clamp-2 tabular-nums">
        {restaurantMode ? getRestaurantChannelLabel(sale) : describeShipping(sale)}
      </td>
      <td className="tabular-nums">{asArray(sale.items).length}</td>
      <td className="@container text-right tabular-nums">
        <WholeText text={discount > 0 ? `-${formatMoney(discount)}` : "-"} />
      </td>
      <td className="@container text-right font-semibold tabular-nums">
        <WholeText text={formatMoney(toAmount(sale.total))} />
      </td>
      {isExpanded && <Expansion {...props} />}
    </>
  );
});

/**
 * Depends on the enabled flag and not on the amount, so shipping that is enabled but free still
 * shows its zero and the city. The wider separator gives text such as "$ 9.000 - Cali"; without a
 * city only the amount remains.
 */
function describeShipping(sale: FinanceSale): string {
  const { isEnabled, amount, city } = readShipping(sale);
  return isEnabled ? joinCity(amount, city, " - ") : "-";
}

/**
 * Takes a grid line of its own through col-span-full. The toggle's pressable area is stretched
 * over the row, so this cell is raised with z-1; otherwise a press on "Ver detalles" could fold
 * the row instead of opening the sale.
 */
function Expansion({ sale, restaurantMode, onOpenSale }: SaleEntryProps) {
  const texts = getSaleTexts(restaurantMode);
  // Unlike the cell above it, this shows the discount even when it is zero. It is passed to the
  // tiles as finished text because it joins a percentage and an amount.
  const discount = `${formatPercent(sale.discountPercent)} - ${formatMoney(toAmount(sale.discountAmount))}`;
  return (
    <td colSpan={9} className="relative z-1 col-span-full mb-3 flex flex-col gap-3 rounded-control bg-surface p-3">
      <AmountTiles
        amounts={{
          Subtotal: toAmount(sale.subtotal),
          Descuento: discount,
          [texts.cost]: getSaleItemsCost(sale),
          [texts.netProfit]: getSaleNetProfit(sale),
          ID: sale.id,
        }}
      />
      <SaleItemLines sale={sale} onOpenSale={onOpenSale} />
    </td>
  );
}
