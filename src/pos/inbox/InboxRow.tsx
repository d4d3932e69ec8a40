/*
 * Draws one entry of the inbox as a list item, with a summary above and the actions that fit it
 * below. The row turns the order and the shell's settings into flags, and these pick what comes
 * first among the actions: confirming a transfer, sending to the kitchen, loading into the cart,
 * or a text in place of a button. Confirming and deleting are left to the parent through
 * callbacks, while the cart is filled from here through the sale's stores. The smaller components
 * receive the same order, and several of them render nothing when it lacks their data.
 */
import { type ReactNode, useEffect, useRef } from "react";
import { isRecord, toFields } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import { asArray, capitalizeWords, firstText } from "../../core/rules/text";
import { getCatalogOrderBuyer, getCatalogOrderBuyerName } from "../../customers/buyer";
import { isPublicFormRecord } from "../../sales/inbox/catalogInbox";
import { getOrderFormAnswers } from "../../sales/records/formAnswers";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import {
  formatInventoryReservationAge,
  isStaleInventoryReservation,
  leavesStockOnShelf,
} from "../cart/staleReservations";
import { formatMoment } from "../history/formatMoment";
import { FormProductsPreview } from "../products/FormProductsPreview";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";
import { listSelectedProducts } from "./formCartLines";
import { InboxItems, sumInboxItems } from "./InboxItems";
import { getInboxKind } from "./inboxLabels";
import { KitchenButton } from "./KitchenButton";
import { loadCatalogOrderIntoCart, NEEDS_INVENTORY } from "./loadCatalogOrder";
import { getPendingTransferId, mayDecideTransfers } from "./manualTransfer";
import { OrderNumber } from "./OrderNumber";
import { readOrderShipping } from "./orderShipping";

/**
 * The parent owns the confirmation, and a row learns of it through `confirmingId` alone. Rows
 * given the same id therefore agree on which one is loading and that the others have to wait.
 */
interface InboxRowProps {
  order: StoreRow;
  /**
   * Staleness and the age in the badge are both measured from this one instant, so they cannot
   * disagree within a render.
   */
  nowMs: number;
  /** True if somebody opened the inbox for this entry. */
  isHighlighted: boolean;
  /** The number of rows. When it changes, this row may have moved. */
  rowCount: number;
  /** The id of the transfer that is being confirmed; empty without one. */
  confirmingId: string;
  onConfirm: (order: StoreRow) => void;
  onDelete: (order: StoreRow) => Promise<void>;
}

/** One buyer's order, or answers to the customers' form, with what the store can do with it. */
export function InboxRow({ order, nowMs, isHighlighted, rowCount, confirmingId, onConfirm, onDelete }: InboxRowProps) {
  const stores = usePosStores();
  // A pending transfer goes before the kitchen and the cart when the first button is chosen: an
  // order that would qualify for both shows "Confirmar pago".
  const isTransfer = getPendingTransferId(order) !== "";
  const isStale = isStaleInventoryReservation(order, nowMs);
  // Only the wording differs, since the same `onDelete` runs in all three cases. The transfer is
  // tested first, so an order that is stale as well still reads "Rechazar".
  const deletion = isTransfer ? "Rechazar" : isStale ? "Liberar y eliminar" : "Eliminar";
  // A confirmation in any row counts, not just in this one. The spinner is narrower: it needs
  // `confirmingId` to equal this order's id.
  const isBusy = confirmingId !== "";
  // Without a pending transfer this is false, whatever the profile may do. If true, it blocks
  // confirming as well as rejecting and brings up the hint below the buttons.
  const isRefused = usePosShell(({ settings }) => isTransfer && !mayDecideTransfers(settings));
  // A restaurant's guests say how they want their order. Answers to the customers' form have no dishes to cook.
  const isForKitchen = usePosShell(({ settings }) => settings.restaurantMode && Boolean(order.serviceChannel));
  // Without inventory there is no "Editar", and `NEEDS_INVENTORY` takes the place of "Cargar a
  // caja". Transfers and kitchen orders keep their button, because they are tested earlier.
  const hasCart = usePosShell(({ settings }) => settings.inventoryEnabled);
  return (
    <li
      ref={useShown(isHighlighted, rowCount)}
      className={`flex flex-col gap-3 rounded-card border p-3 sm:p-4 ${isHighlighted ? "border-ink ring-1 ring-ink" : "border-line"}`}
    >
      <Summary order={order}>
        {isTransfer && <QuorviStatusBadge tone="warning" label="Transferencia pendiente de confirmar" />}
        {leavesStockOnShelf(order) && <QuorviStatusBadge tone="warning" label="Sin stock reservado" />}
        {isStale && (
          <QuorviStatusBadge
            tone="danger"
            label={`Stock reservado hace ${formatInventoryReservationAge(order, nowMs)}`}
          />
        )}
      </Summary>
      <div className="flex flex-wrap gap-2 *:flex-auto max-sm:*:px-2">
        {isTransfer ? (
          <QuorviPrimaryButton
            loading={confirmingId === order.id}
            disabled={isBusy || isRefused}
            onClick={() => onConfirm(order)}
          >
            Confirmar pago
          </QuorviPrimaryButton>
        ) : isForKitchen ? (
          <KitchenButton order={order} disabled={isBusy} />
        ) : hasCart ? (
          <QuorviPrimaryButton onClick={() => loadCatalogOrderIntoCart(stores, order)}>
            Cargar a caja
          </QuorviPrimaryButton>
        ) : (
          <p className="self-center text-muted text-small">{NEEDS_INVENTORY}</p>
        )}
        {/* In the cart, a restaurant's order would be charged as if its guest had eaten already, and nobody would cook it. */}
        {hasCart && !isForKitchen && (
          <QuorviSecondaryButton
            disabled={isBusy}
            onClick={() => loadCatalogOrderIntoCart(stores, order, { editMode: true })}
          >
            Editar
          </QuorviSecondaryButton>
        )}
        <QuorviSecondaryButton disabled={isBusy || isRefused} onClick={() => onDelete(order)}>
          {deletion}
        </QuorviSecondaryButton>
      </div>
      {isRefused && (
        <p className="text-muted text-small">
          Tu perfil no gestiona los pagos del catálogo. Pide a un administrador que confirme o rechace la transferencia.
        </p>
      )}
    </li>
  );
}

/**
 * The badges come in as children, so the row decides about warnings and this component only places
 * them. Their container hides itself when no badge is rendered.
 */
function Summary({ order, children }: { order: StoreRow; children: ReactNode }) {
  // A form shows telephone, email and the chosen products; an order shows its price and its items
  // instead.
  const isForm = isPublicFormRecord(order);
  // Without a name the kind of entry moves up to be the title, and the smaller line below is left
  // out so that it is not said twice.
  const name = getCatalogOrderBuyerName(order);
  const { phone, email } = getCatalogOrderBuyer(order);
  const note = firstText(order.orderNote, order.note);
  return (
    <div className="flex flex-col gap-2">
      <div className="flex items-start justify-between gap-3">
        <div className="min-w-0">
          <p className="font-semibold wrap-anywhere">{name || getInboxKind(order)}</p>
          {name && <p className="text-caption text-muted uppercase tracking-wide">{getInboxKind(order)}</p>}
        </div>
        {!isForm && (
          <p className="shrink-0 font-bold text-input tabular-nums">
            {formatMoney(toAmount(order.total) || sumInboxItems(order))}
          </p>
        )}
      </div>
      <div className="text-muted text-small">
        {isForm && phone && <p className="tabular-nums">Tel. {phone}</p>}
        {isForm && email && <p className="wrap-anywhere">{email}</p>}
        <OrderNumber order={order} as="p" />
        {isForm && <p>Formulario publico pendiente</p>}
        <Shipping order={order} />
        {order.localRestoredOnly === true && <p>Recuperado localmente tras anulacion</p>}
        <Moment order={order} />
      </div>
      {note && <p className="whitespace-pre-line text-small wrap-anywhere">Nota: {note}</p>}
      <div className="flex flex-wrap gap-2 empty:hidden">{children}</div>
      <FormAnswers order={order} />
      {isForm ? <SelectedProducts order={order} /> : <InboxItems order={order} />}
    </div>
  );
}

/** The answers to the store's own questions, without those about the person. */
function FormAnswers({ order }: { order: StoreRow }) {
  // Blank answers are dropped before counting, so a form with nothing but blanks gives null and
  // not an empty list.
  const answers = getOrderFormAnswers(order).filter(({ value }) => value);
  if (answers.length === 0) return null;
  return (
    <dl className="flex flex-col gap-1 text-small">
      {answers.map(({ id, label, value }) => (
        <div key={id} className="flex flex-wrap gap-x-2 wrap-anywhere">
          <dt className="text-muted">{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}

function Shipping({ order }: { order: StoreRow }) {
  // The pickup line needs both the mode "pickup" and a `catalogPayment` record. A pickup without
  // that record falls through to the checks on amount and quote.
  const { amount, quote } = readOrderShipping(order);
  // If the buyer still has to agree on it with the store, nothing is said here.
  if (order.deliveryMode === "pickup" && isRecord(order.catalogPayment)) return <p>Recoge en la tienda</p>;
  // A quote is enough by itself: with an amount of 0 and a quote the line still appears, and only
  // the absence of both hides it.
  if (!amount && !quote) return null;
  // The buyer's own city wins; the one in the order's shipping data is a fallback and gets its
  // capitals here.
  const city = getCatalogOrderBuyer(order).city || capitalizeWords(toFields(order.shipping).city);
  return (
    <p>
      Pedido con envío · {formatMoney(amount)}
      {city && ` · ${city}`}
    </p>
  );
}

function Moment({ order }: { order: StoreRow }) {
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const [one, many] = restaurantMode ? ["ítem", "ítems"] : ["producto", "productos"];
  // Counts lines, not units: one item with a quantity of 3 reads "1 producto". For a form the
  // lines are the products selected in it.
  const { length } = isPublicFormRecord(order) ? listSelectedProducts(order) : asArray(order.items);
  return (
    <p>
      {formatMoment(order.createdAt) || formatMoment(new Date())} · {length} {length === 1 ? one : many}
    </p>
  );
}

/**
 * Being a component of its own, it subscribes to the inventory only where a form is shown; rows
 * with orders do not render it.
 */
function SelectedProducts({ order }: { order: StoreRow }) {
  const inventory = usePosShell(({ data }) => data.activeInventory);
  return <FormProductsPreview items={listSelectedProducts(order)} inventory={inventory} />;
}

/** Keeps a highlighted row in the middle of the list, even when others are added above it. */
function useShown(isHighlighted: boolean, rowCount: number) {
  const row = useRef<HTMLLIElement>(null);
  // Runs when the highlight or the number of rows changes. If a highlighted row sees the count go
  // from 3 to 5, it scrolls again; a change in the order's data alone does not move the list.
  useEffect(() => {
    if (!isHighlighted || !rowCount) return undefined;
    // Waits for the next frame before it scrolls. The optional chaining covers a row that is no
    // longer mounted by then.
    const frame = requestAnimationFrame(() => row.current?.scrollIntoView({ behavior: "smooth", block: "center" }));
    // Drops a scroll that has not started yet, so two quick changes do not leave two of them
    // waiting.
    return () => cancelAnimationFrame(frame);
  }, [isHighlighted, rowCount]);
  return row;
}
