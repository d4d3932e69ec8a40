import { ChevronDown } from "lucide-react";
import { memo } from "react";
import type { Fields } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import { isVoid } from "../../core/rules/orderState";
import { firstText, toLowerText, toValidDate } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { readOrderAgreement } from "../../sales/records/orderAgreement";
import { getOrderCustomerName } from "../../sales/records/orderCustomer";
import { getOperationalDate } from "../../sales/records/orderDates";
import {
  getOrderAccountingChipLabel,
  getOrderAccountingState,
  getOrderCashierLabel,
  getOrderDeliveryChipLabel,
  getOrderDeliveryState,
  getOrderHeaderStatusLabel,
  getOrderPaymentLabel,
} from "../../sales/records/orderLabels";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { GuideNumberChip } from "../../shipping/guides/GuideNumberChip";
import { QuorviButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { CopyableOrderNumber } from "../../ui/feedback/CopyableText";
import { writeMoment } from "../list/orderSearch";
import { CardMoneySummary } from "../money/MoneySummary";
import { getOrderReceivedTotal } from "../money/orderMoney";
import { getOrderMenuKey, type OrderPlace } from "../screen/ordersPageState";
import { AgreedDelivery } from "./AgreedDelivery";
import { CardItems } from "./CardItems";
import { listCardButtons, listCardIcons } from "./cardSteps";
import type { OpenOrderMenu } from "./menuEntries";
import { OrderActionsMenu } from "./OrderActionsMenu";
import type { OrderCardPage } from "./orderActions";
import { describeEnvios99Shipment } from "./orderShipment";

export interface OrderCardProps {
  order: OrderListEntry;
  place?: OrderPlace;
  page: OrderCardPage;
  /** Given only to the card whose menu is open, so that a change in the menu draws no other card again. */
  openMenu?: OpenOrderMenu;
  isSummaryOpen: boolean;
  /** The store's answer to its payment is on its way. */
  isPaymentBeingDecided?: boolean;
}

/** One order, sale or store credit: whose it is, where it stands, what is in it, and what comes next. */
export const OrderCard = memo(function OrderCard(props: OrderCardProps) {
  const { order, place = "main", page, openMenu, isSummaryOpen, isPaymentBeingDecided = false } = props;
  const { notes } = readOrderAgreement(order);
  return (
    <article className="flex min-w-0 flex-col gap-3 rounded-card border border-line bg-surface p-3 sm:p-4">
      <header>
        <div className="flex flex-wrap items-center gap-2">
          <OrderNumber order={order} page={page} />
          <div className="flex grow basis-40 items-center justify-end gap-2">
            <span className="max-w-[10rem] rounded-full border border-line bg-brand px-3 py-1 text-center font-semibold text-caption text-on-brand">
              {getOrderHeaderStatusLabel(order)}
            </span>
            <OrderActionsMenu order={order} place={place} page={page} openMenu={openMenu} />
          </div>
        </div>
        <OrderIdentity order={order} page={page} />
      </header>
      <StateChips order={order} />
      <CardItems items={order.items} findProduct={page.findProduct} />
      <AgreedDelivery order={order} />
      {notes && <p className="whitespace-pre-line text-small">Nota: {notes}</p>}
      <TotalLine order={order} page={page} place={place} isSummaryOpen={isSummaryOpen} />
      {isSummaryOpen && (
        <CardMoneySummary order={order} showsProfit={page.permissions.canViewOrderProfit}>
          <ShipmentBox order={order} copyGuideNumber={page.copyGuideNumber} />
        </CardMoneySummary>
      )}
      <NextSteps order={order} page={page} isPaymentBeingDecided={isPaymentBeingDecided} />
    </article>
  );
});

interface CardPartProps {
  order: OrderListEntry;
  page: OrderCardPage;
}

function OrderNumber({ order, page }: CardPartProps) {
  const buyerOrderNumber = firstText(order.buyerOrderNumber);
  return (
    <p className="flex flex-wrap items-center gap-x-2 text-muted text-small">
      <CopyableOrderNumber
        value={firstText(order.orderNumber, order.id)}
        showNotification={page.showNotification}
        className="min-w-0 wrap-anywhere tabular-nums"
      />
      {/* Sold at a till, it has another number than the one that its buyer asks about. */}
      {buyerOrderNumber && buyerOrderNumber !== order.orderNumber && (
        <span className="tabular-nums">Para el comprador: #{buyerOrderNumber}</span>
      )}
      {isVoid(order) && (
        <button
          type="button"
          onClick={() => page.actions.openCancelAudit?.(order)}
          className="font-semibold text-bad underline pointer-coarse:min-h-11"
        >
          Anulado
        </button>
      )}
    </p>
  );
}

function OrderIdentity({ order, page }: CardPartProps) {
  return (
    <>
      <button
        type="button"
        onClick={() => page.actions.openOrderDetail?.(order)}
        className="block max-w-full py-1 text-left font-semibold hover:underline pointer-coarse:min-h-11"
      >
        {getOrderCustomerName(order) || "Cliente Final"}
      </button>
      <div className="text-muted text-small tabular-nums">
        <OrderMoments order={order} />
        <p>Cajero: {getOrderCashierLabel(order, page.profiles)}</p>
      </div>
    </>
  );
}

/** The day that it counts for, and when it was written down where that was later. */
function OrderMoments({ order }: { order: Fields }) {
  const enteredAt = order.backdatedEntry ? toTimestampMs(order.enteredAt || order.createdAt) : undefined;
  return (
    <>
      <p>
        {writeMoment(toValidDate(getOperationalDate(order)))} · {getOrderPaymentLabel(order)}
      </p>
      {enteredAt !== undefined && (
        <p>
          Registrado en Quorvi: <span className="inline-block">{writeMoment(new Date(enteredAt))}</span>
        </p>
      )}
    </>
  );
}

function StateChips({ order }: { order: OrderListEntry }) {
  const { storeConfirmationState, status, paymentStatus, localFirst } = order;
  const isSoldOut = [storeConfirmationState, status, paymentStatus].some(
    (text) => toLowerText(text) === "stock_unavailable",
  );
  const deliveryState = getOrderDeliveryState(order);
  return (
    <div className="flex flex-wrap gap-1.5">
      {isSoldOut && <QuorviStatusBadge state="stock_unavailable">SIN STOCK</QuorviStatusBadge>}
      {deliveryState !== "stock_unavailable" && (
        <QuorviStatusBadge state={deliveryState} label={getOrderDeliveryChipLabel(order)} />
      )}
      <QuorviStatusBadge state={getOrderAccountingState(order)} label={getOrderAccountingChipLabel(order)} />
      {localFirst?.pendingSync && localFirst.operation === "cancel" && (
        <QuorviStatusBadge state="pending">Anulacion pendiente de sincronizar</QuorviStatusBadge>
      )}
      {localFirst?.status === "conflict" && (
        <QuorviStatusBadge state="manual_review">Requiere revision manual</QuorviStatusBadge>
      )}
    </div>
  );
}

interface TotalLineProps extends CardPartProps {
  place: OrderPlace;
  isSummaryOpen: boolean;
}

function TotalLine({ order, page, place, isSummaryOpen }: TotalLineProps) {
  const { balanceDue } = readOrderAgreement(order);
  return (
    <div className="flex flex-wrap items-center justify-between gap-x-3 border-line border-t pt-2">
      <button
        type="button"
        aria-expanded={isSummaryOpen}
        onClick={() => page.toggleOrderSummary(getOrderMenuKey(order, place))}
        className="inline-flex min-h-11 items-center gap-1 text-muted text-small hover:text-ink"
      >
        {isSummaryOpen ? "Ocultar resumen" : "Ver resumen"}
        <ChevronDown size={16} aria-hidden className={isSummaryOpen ? "rotate-180" : ""} />
      </button>
      <div className="ml-auto flex flex-wrap items-center justify-end gap-2">
        <div className="text-right tabular-nums">
          <p className={balanceDue > 0 ? "text-muted text-small" : "font-bold"}>
            Total: {formatMoney(getOrderReceivedTotal(order))}
          </p>
          {balanceDue > 0 && <p className="font-bold">Por cobrar: {formatMoney(balanceDue)}</p>}
        </div>
        {listCardIcons(order, page).map(({ label, icon, run }) => (
          <QuorviSecondaryButton
            key={label}
            icon={icon}
            title={label}
            aria-label={label}
            onClick={() => run?.(order)}
            className="w-11 px-0"
          />
        ))}
      </div>
    </div>
  );
}

interface ShipmentBoxProps {
  order: OrderListEntry;
  copyGuideNumber: OrderCardPage["copyGuideNumber"];
}

function ShipmentBox({ order, copyGuideNumber }: ShipmentBoxProps) {
  const shipment = describeEnvios99Shipment(order);
  if (!shipment) return null;
  const { title, carrier, guideNumber, notes } = shipment;
  return (
    <div className="flex flex-col gap-1.5 rounded-control border border-line p-3">
      <p className="flex flex-wrap justify-between gap-x-3">
        <span className="font-semibold">{title}</span>
        <span className="text-muted tabular-nums">{carrier}</span>
      </p>
      {guideNumber && (
        <p className="flex flex-wrap items-center justify-between gap-x-3 text-muted">
          Numero de guia
          <GuideNumberChip guideNumber={guideNumber} copyGuideNumber={copyGuideNumber} />
        </p>
      )}
      {notes.map((note) => (
        <p key={note} className="text-muted">
          {note}
        </p>
      ))}
    </div>
  );
}

function NextSteps({ order, page, isPaymentBeingDecided }: CardPartProps & { isPaymentBeingDecided: boolean }) {
  const buttons = listCardButtons(order, page);
  if (buttons.length === 0) return null;
  return (
    <div className="flex flex-wrap gap-2">
      {buttons.map(({ label, look, run, decidesPayment }) => {
        if (look === "link") {
          return (
            <button
              key={label}
              type="button"
              onClick={() => run?.(order)}
              className="min-h-11 flex-auto text-muted text-small underline hover:text-ink"
            >
              {label}
            </button>
          );
        }
        return (
          <QuorviButton
            key={label}
            isMain={look === "primary"}
            loading={decidesPayment && isPaymentBeingDecided}
            onClick={() => run?.(order)}
            className="flex-auto"
          >
            {label}
          </QuorviButton>
        );
      })}
    </div>
  );
}
