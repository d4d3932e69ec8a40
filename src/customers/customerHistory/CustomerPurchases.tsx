/*
 * Shows what one customer has bought, as a card for each purchase. The customer and the store's
 * history pass through a deferred value, then the reader's index finds the purchases, and each is
 * turned into a history entry for its card. A card prints the sold lines and the stored total; in
 * restaurant mode it adds badges about the visit and the other amounts of the bill.
 */
import { memo, useDeferredValue, useMemo } from "react";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { formatMoney, formatPercent } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import { firstText, toValidDate } from "../../core/rules/text";
import { listSoldLines } from "../../goods/stock/soldLines";
import { AmountLine } from "../../ui/AmountLine";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { describeAwaited, type ListCompleteness } from "../../ui/EmptyList";
import type { ListedCustomer } from "../customerList";
import type { CustomerReader } from "../screen/customerReader";
import type { CustomerWords } from "../screen/customerWords";
import { type HistoryEntry, type StoreHistory, toHistoryEntry } from "./customerHistory";

/** Nobody looks through more than these. */
const MOST_SHOWN = 40;

interface CustomerPurchasesProps {
  customer: ListedCustomer;
  history: StoreHistory;
  /**
   * Decides what an empty result means: only with "whole" may the customer be said to have no
   * purchases, otherwise the text tells what is still awaited.
   */
  historyOnDevice: ListCompleteness;
  reader: CustomerReader;
  words: CustomerWords;
  restaurantMode: boolean;
  /** Missing for profiles that may not see orders. */
  onOpenOrder?: (entry: HistoryEntry, customer: ListedCustomer) => void;
}

/** Lists a customer's latest purchases. Appears after the customer, since years of sales have to be searched. */
export const CustomerPurchases = memo(function CustomerPurchases({
  customer,
  history,
  historyOnDevice,
  reader,
  words,
  restaurantMode,
  onOpenOrder,
}: CustomerPurchasesProps) {
  // Null on the first render, so the heading appears before the search starts. Customer and
  // history are deferred as one pair, so the search never mixes a new customer with an old
  // history. The memo keeps that pair the same object between renders; a new one each time would
  // make React schedule another background render after each.
  const settled = useDeferredValue<{ customer: ListedCustomer; history: StoreHistory } | null>(
    useMemo(() => ({ customer, history }), [customer, history]),
    null,
  );
  // Stays null until the pair has arrived. That differs from an empty list: null shows neither
  // cards nor the message about missing purchases.
  const entries = useMemo(
    () => settled && reader.indexPurchases(settled.history).find(settled.customer, MOST_SHOWN).map(toHistoryEntry),
    [reader, settled],
  );
  // An id is only taken as unique within its source, so the key of a card joins both.
  return (
    <section className="flex flex-col gap-3">
      <h3 className="font-semibold">{words.history}</h3>
      {entries?.length === 0 && (
        <p className="text-muted">{historyOnDevice === "whole" ? words.noHistory : describeAwaited(historyOnDevice)}</p>
      )}
      {entries?.map((entry) => (
        <PurchaseCard
          key={`${entry.sourceType}:${entry.id}`}
          entry={entry}
          words={words}
          restaurantMode={restaurantMode}
          onOpen={onOpenOrder && (() => onOpenOrder(entry, customer))}
        />
      ))}
    </section>
  );
});

interface PurchaseCardProps {
  entry: HistoryEntry;
  words: CustomerWords;
  restaurantMode: boolean;
  /**
   * Without it the card has no button.
   */
  onOpen?: () => void;
}

/**
 * The total is printed as stored and not summed from the lines above it. In restaurant mode, the
 * discount is listed as a negative amount and delivery only counts when the shipping is enabled;
 * amounts of zero are left out. A bill of 30,000 with a discount of 4,000 and no tip thus shows
 * −4,000 and no line for the tip.
 */
function PurchaseCard({ entry, words, restaurantMode, onOpen }: PurchaseCardProps) {
  // Goes into the total's label only when above zero: 12.06 gives "Total (Desc 12,06%)", while 0
  // leaves just "Total".
  const discount = toAmount(entry.discountPercent);
  return (
    <article className="flex flex-col gap-2 rounded-card border border-line bg-surface p-4">
      <header className="flex items-center justify-between gap-3 tabular-nums">
        <span className="font-medium">{toValidDate(entry.date || entry.createdAt).toLocaleDateString()}</span>
        <span className="text-muted text-small">{firstText(entry.paymentMethod) || words.noMethod}</span>
      </header>
      {restaurantMode && (
        <div className="flex flex-wrap gap-1.5 empty:hidden">
          {listVisitLabels(entry).map((label) => (
            <QuorviStatusBadge key={label}>{label}</QuorviStatusBadge>
          ))}
        </div>
      )}
      {listSoldLines(entry, words.product).map(({ label, amount }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the lines of a purchase stay as they are
        <AmountLine key={place} label={label}>
          {formatMoney(amount)}
        </AmountLine>
      ))}
      {restaurantMode &&
        listCheckAmounts(entry).map(([label, amount]) => (
          <AmountLine key={label} label={label}>
            {formatMoney(amount)}
          </AmountLine>
        ))}
      <AmountLine label={`Total ${discount > 0 ? `(Desc ${formatPercent(discount)})` : ""}`} className="font-semibold">
        {formatMoney(toAmount(entry.total))}
      </AmountLine>
      {onOpen && (
        <QuorviSecondaryButton onClick={onOpen} className="self-start">
          Ver pedido
        </QuorviSecondaryButton>
      )}
    </article>
  );
}

/** The amounts of a bill besides its dishes. */
const listCheckAmounts = ({ discountAmount, serviceChargeAmount, shipping, tipAmount }: Fields): [string, number][] =>
  Object.entries({
    Descuento: -toAmount(discountAmount),
    "Cargo por servicio": toAmount(serviceChargeAmount),
    Domicilio: toFields(shipping).enabled ? toAmount(toFields(shipping).amount) : 0,
    Propina: toAmount(tipAmount),
  }).filter(([, amount]) => amount !== 0);

/**
 * Any other channel that is filled in reads "Caja". An entry without a channel gets no badge for
 * it.
 */
const CHANNELS: Record<string, string> = { delivery: "Domicilio", table: "A mesa" };

/** The table, the order's number and the way in which the guest was served. */
function listVisitLabels(entry: Fields): string[] {
  // The number or code is only used when the table has no label or name.
  const tableNumber = firstText(entry.tableNumber, entry.tableCode);
  const table = firstText(entry.tableLabel, entry.tableName) || (tableNumber && `Mesa ${tableNumber}`);
  const number = firstText(entry.orderNumber, entry.restaurantCheckId);
  const channel = firstText(entry.channel);
  // Parts without a value are empty here and are filtered out, so no bare "Pedido" appears. Table
  // number "4", order number "12" and channel "table" give "Mesa 4", "Pedido 12" and "A mesa".
  return [table, number && `Pedido ${number}`, channel && (CHANNELS[channel] ?? "Caja")].filter(Boolean);
}
