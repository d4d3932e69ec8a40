import { useMemo } from "react";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import { firstText, toValidDate } from "../../core/rules/text";
import { isCustomOrderUnderway } from "../../sales/customOrders/customOrderState";
import { isPaymentAwaitingStoreConfirmation } from "../../sales/records/awaitingOrders";
import { readOrderAgreement } from "../../sales/records/orderAgreement";
import { READING_SALES } from "../../sales/records/orderCount";
import {
  getOrderAccountingChipLabel,
  getOrderAccountingState,
  getOrderDeliveryChipLabel,
  getOrderDeliveryState,
  getOrderPaymentLabel,
  getOrderStatusLabel,
} from "../../sales/records/orderLabels";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { CopyableOrderNumber, CopyableText } from "../../ui/feedback/CopyableText";
import { LongList } from "../../ui/longList/LongList";
import { AgreedDelivery } from "../card/AgreedDelivery";
import { CardItems } from "../card/CardItems";
import { OrderActionsMenu } from "../card/OrderActionsMenu";
import type { OrderCardPage } from "../card/orderActions";
import type { OrderRow } from "../list/orderRow";
import { DetailMoneySummary } from "../money/MoneySummary";
import type { OrderCardsState } from "../screen/OrderCards";
import { getOrderMenuKey } from "../screen/ordersPageState";
import { getCreationTime, getCustomerOrderHistory } from "./customerOrders";

interface OrderDetailViewProps {
  order: OrderListEntry;
  /** All rows of the page. */
  rows: readonly OrderRow[];
  /** False while only the newest sales are loaded. */
  hasAllSales: boolean;
  cards: OrderCardsState;
  /** Opens the customer's record, which leads back to this detail. */
  onOpenCustomer?: (order: Fields) => void;
}

/** Who bought it and how to reach them, all that was bought, and what else they bought here. */
export function OrderDetailView({ order, rows, hasAllSales, cards, onOpenCustomer }: OrderDetailViewProps) {
  const { page, openMenuKey, openMenu } = cards;
  const { notes } = readOrderAgreement(order);
  const isMenuOpen = openMenuKey === getOrderMenuKey(order, "detail");
  return (
    <div className="flex flex-col gap-4">
      <CustomerBlock order={order} showNotification={page.showNotification} onOpenCustomer={onOpenCustomer} />
      <section className="flex flex-col gap-3 rounded-card border border-line p-3 sm:p-4">
        <header className="flex items-center justify-between gap-3">
          <h3 className="font-semibold">Pedido actual</h3>
          <OrderActionsMenu order={order} place="detail" page={page} openMenu={isMenuOpen ? openMenu : undefined} />
        </header>
        <div className="flex flex-wrap items-center gap-1.5">
          <QuorviStatusBadge>
            <CopyableOrderNumber
              value={firstText(order.orderNumber, order.id)}
              showNotification={page.showNotification}
              className="min-w-0 wrap-anywhere tabular-nums"
            />
          </QuorviStatusBadge>
          <QuorviStatusBadge state={getOrderDeliveryState(order)} label={getOrderDeliveryChipLabel(order)} />
          <QuorviStatusBadge state={getOrderAccountingState(order)} label={getOrderAccountingChipLabel(order)} />
        </div>
        <p className="text-muted text-small tabular-nums">
          {readCreationDate(order).toLocaleString()} - {getOrderPaymentLabel(order)}
        </p>
        <AgreedDelivery order={order} />
        {notes && <p className="whitespace-pre-line text-small">Nota: {notes}</p>}
        <CardItems items={order.items} findProduct={page.findProduct} isWhole />
        <div className="rounded-control bg-surface-2 p-3">
          <DetailMoneySummary order={order} showsProfit={page.permissions.canViewOrderProfit} />
        </div>
        <DetailButtons order={order} page={page} isDeciding={openMenu.running.buyerPayment === order.id} />
      </section>
      <CustomerHistory order={order} rows={rows} hasAllSales={hasAllSales} page={page} />
    </div>
  );
}

const readCreationDate = (order: Fields) => toValidDate(getCreationTime(order) || new Date());

type CustomerBlockProps = Pick<OrderDetailViewProps, "order" | "onOpenCustomer"> &
  Pick<OrderCardPage, "showNotification">;

function CustomerBlock({ order, showNotification, onOpenCustomer }: CustomerBlockProps) {
  const customer = toFields(order.customerSnapshot);
  const { customerName, deliveryAddress } = readOrderAgreement(order);
  const name = customerName || "Cliente Final";
  const lines = [
    ["Documento", firstText(customer.document, order.customerDocument)],
    ["Teléfono", firstText(customer.phone, order.customerPhone)],
    ["Dirección", firstText(deliveryAddress, customer.address, order.customerAddress)],
  ] as const;
  return (
    <section>
      <h3 className="text-muted text-small">Cliente</h3>
      {onOpenCustomer ? (
        <button
          type="button"
          onClick={() => onOpenCustomer({ ...order, returnContext: { tab: "orders", orderDetail: order } })}
          className="min-h-11 text-left font-semibold hover:underline"
        >
          {name}
        </button>
      ) : (
        <p className="py-1 font-semibold">{name}</p>
      )}
      {lines.map(([label, value]) => (
        <CopyableText
          key={label}
          as="p"
          value={value}
          label={label}
          showNotification={showNotification}
          className="break-words py-0.5"
        >
          <span className="text-muted">{label}: </span>
          {value || "Sin registrar"}
        </CopyableText>
      ))}
    </section>
  );
}

interface DetailButtonsProps {
  order: OrderListEntry;
  page: OrderCardPage;
  isDeciding: boolean;
}

/** The two steps that the detail offers by themselves; all others stand in its menu. */
function DetailButtons({ order, page, isDeciding }: DetailButtonsProps) {
  const { decidePaidCatalogOrder, requestOrderCancellation } = page.actions;
  const isToConfirm = isPaymentAwaitingStoreConfirmation(order);
  const isToCancel = page.permissions.canManageOrders && isCustomOrderUnderway(order);
  return (
    <>
      {isToConfirm && decidePaidCatalogOrder && (
        <QuorviPrimaryButton loading={isDeciding} onClick={() => decidePaidCatalogOrder(order, "confirm")}>
          Confirmar pedido
        </QuorviPrimaryButton>
      )}
      {isToCancel && requestOrderCancellation && (
        <QuorviSecondaryButton onClick={() => requestOrderCancellation(order)} className="text-bad">
          Anular
        </QuorviSecondaryButton>
      )}
    </>
  );
}

interface CustomerHistoryProps extends Pick<OrderDetailViewProps, "order" | "rows" | "hasAllSales"> {
  page: OrderCardPage;
}

function CustomerHistory({ order, rows, hasAllSales, page }: CustomerHistoryProps) {
  const history = useMemo(() => getCustomerOrderHistory(order, rows), [order, rows]);
  return (
    <section>
      <h3 className="mb-2 font-semibold">
        Historial de pedidos{" "}
        <span className="text-muted tabular-nums">
          {hasAllSales || history.length === 0 ? history.length : READING_SALES}
        </span>
      </h3>
      {history.length === 0 ? (
        <p className="text-muted">No hay historial asociado a este cliente.</p>
      ) : (
        <LongList
          items={history}
          readKey={({ sourceType, id }) => `${sourceType}:${id}`}
          className="max-h-80 rounded-card border border-line"
        >
          {(entry) => <HistoryRow entry={entry} showNotification={page.showNotification} />}
        </LongList>
      )}
    </section>
  );
}

function HistoryRow({ entry, showNotification }: { entry: OrderListEntry } & Pick<OrderCardPage, "showNotification">) {
  return (
    <div className="flex items-center justify-between gap-3 border-line border-b px-3 py-2 tabular-nums">
      <div className="min-w-0">
        <CopyableOrderNumber
          value={firstText(entry.orderNumber, entry.id)}
          showNotification={showNotification}
          as="p"
          className="truncate font-medium"
        />
        <p className="truncate text-muted text-small">
          {readCreationDate(entry).toLocaleDateString()} - {getOrderStatusLabel(entry.status)}
        </p>
      </div>
      <span>{formatMoney(toAmount(entry.total))}</span>
    </div>
  );
}
