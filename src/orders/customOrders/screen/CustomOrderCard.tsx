import { ArrowRight, ClipboardList, Eye, HandCoins, ListChecks, Share2, StickyNote } from "lucide-react";
import type { MouseEvent } from "react";
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { getContrastTextColor } from "../../../core/rules/colours";
import { formatMoney } from "../../../core/rules/money";
import { getCustomOrderBalanceDue, getMadeToOrderDownPayment } from "../../../core/rules/orderState";
import type { StoreRow } from "../../../core/rules/storeRow";
import { asArray, firstText } from "../../../core/rules/text";
import { describeSoldItem } from "../../../goods/stock/productWeightPricing";
import {
  customOrderShips,
  getCustomOrderPaidAmount,
  isAwaitingCustomOrderFinalPayment,
} from "../../../sales/customOrders/customOrderState";
import { getEnvios99GuideNumber } from "../../../sales/parcel/envios99Guide";
import { readOrderAgreement } from "../../../sales/records/orderAgreement";
import { getOrderCustomerName } from "../../../sales/records/orderCustomer";
import { isMadeToOrderItem } from "../../../sales/voiding/madeToOrderGoods";
import { nameWithValues } from "../../../ui/controls/nameWithValues";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { CopyableOrderNumber } from "../../../ui/feedback/CopyableText";
import type { ShowNotification } from "../../../ui/feedback/notification";
import { WhatsAppChatLink } from "../../../ui/feedback/WhatsAppChatLink";
import { ActionsMenu } from "../../../ui/menu/ActionsMenu";
import type { MenuEntry } from "../../../ui/menu/MenuEntries";
import { isPublicFormOrder } from "../../formOrders";
import type { CustomOrderChanges } from "../changes/customOrderChanges";
import { CustomOrderTasks } from "./CustomOrderTasks";
import type { OpenCustomOrderWindow } from "./CustomOrderWindows";
import type { GetChatLink } from "./chatLinks";
import type { CustomOrderEntry } from "./customOrderEntries";
import { describeCustomOrderDueDate } from "./customOrderFilters";

/** What all cards of the page have in common. */
export interface CustomOrderCardPage {
  /** YYYY-MM-DD. */
  today: string;
  getChatLink: GetChatLink;
  changes: CustomOrderChanges;
  show: (window: OpenCustomOrderWindow) => void;
  openOrder: (order: StoreRow) => void;
  openCustomer: (order: StoreRow) => void;
  /** Sends the guide as a picture; for stores that send parcels. */
  shareGuide?: (order: StoreRow) => void;
  /** The id of the order whose guide is being prepared for that, one at a time; empty while none is. */
  guideInPreparation: string;
  showNotification: ShowNotification;
}

interface CardProps {
  entry: CustomOrderEntry;
  page: CustomOrderCardPage;
}

const CONTROLS = "a, button, input, label, select, textarea, [role=button], [role=menu], [contenteditable]";

/** What is to be made for somebody: how far it is, until when, and what is still to be paid. */
export function CustomOrderCard({ entry, page }: CardProps) {
  const { order, customOrder } = entry;
  const { notes } = readOrderAgreement(order);
  const openFromCard = ({ target }: MouseEvent) => {
    if (!(target as Element).closest(CONTROLS)) page.openOrder(order);
  };
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: a short cut, the card's menu leads there too
    <article
      onClick={openFromCard}
      className="flex min-w-0 cursor-pointer flex-col gap-3 rounded-card border border-line bg-surface p-3 hover:border-muted sm:p-4"
    >
      <CardHeader entry={entry} page={page} />
      <Badges entry={entry} page={page} />
      <CustomOrderTasks customOrder={customOrder} toggle={(task) => page.changes.toggleTask(order, task)} />
      <OtherGoods order={order} />
      {notes && <p className="wrap-anywhere whitespace-pre-line text-small">Nota: {notes}</p>}
      {getMadeToOrderDownPayment(order).enabled === true && (
        <Payments order={order} onOpen={() => page.show({ kind: "history", orderId: order.id })} />
      )}
      {entry.creditDue > 0 && <CreditDue amount={entry.creditDue} />}
      <NextStep entry={entry} page={page} />
    </article>
  );
}

/** What goes along and isn't made for this buyer: twelve croissants beside the cake. */
function OtherGoods({ order }: { order: Fields }) {
  const others = asArray(order.items)
    .map(toFields)
    .filter((item) => !isMadeToOrderItem(item, order));
  if (others.length === 0) return null;
  return <p className="wrap-anywhere text-small">También lleva: {others.map(describeSoldItem).join(", ")}</p>;
}

function CardHeader({ entry, page }: CardProps) {
  const { order, status } = entry;
  const name = getOrderCustomerName(order);
  return (
    <header>
      <div className="flex flex-wrap items-center gap-2">
        <CopyableOrderNumber
          value={firstText(order.orderNumber, order.id)}
          showNotification={page.showNotification}
          className="wrap-anywhere text-muted text-small tabular-nums"
        />
        <div className="flex grow basis-40 items-center justify-end gap-2">
          <button
            type="button"
            aria-label={`Cambiar estado actual: ${status.label}`}
            onClick={() => page.show({ kind: "status", orderId: order.id })}
            className="grid min-h-11 place-items-center rounded-full"
          >
            <span
              className="max-w-40 rounded-full border border-line px-3 py-1 text-center font-semibold text-caption"
              style={{ backgroundColor: status.color, color: getContrastTextColor(status.color) }}
            >
              {status.label}
            </span>
          </button>
          <ActionsMenu
            id="custom-orders:card-menu"
            label="Opciones del encargo"
            entries={listMenuEntries(entry, page)}
          />
        </div>
      </div>
      <div className="flex items-center justify-between gap-2">
        <button
          type="button"
          onClick={() => page.openCustomer(order)}
          className="min-h-11 min-w-0 text-left font-semibold hover:underline"
        >
          {name || "Cliente"}
        </button>
        <WhatsAppChatLink
          href={page.getChatLink(order)}
          label={`Escribir por WhatsApp a ${name || "cliente"}`}
          title={`WhatsApp de ${name || "cliente"}`}
        />
      </div>
    </header>
  );
}

function listMenuEntries({ order, hasBalance }: CustomOrderEntry, page: CustomOrderCardPage) {
  const { show, openOrder, shareGuide, guideInPreparation } = page;
  const open = (kind: OpenCustomOrderWindow["kind"]) => () => show({ kind, orderId: order.id });
  const entries: (MenuEntry & { isShown?: boolean })[] = [
    { label: "Ver pedido", icon: Eye, open: () => openOrder(order) },
    { label: "Añadir/editar nota", icon: StickyNote, open: open("note") },
    { label: "Añadir/editar checklist", icon: ListChecks, open: open("checklist") },
    { label: "Abonar", icon: HandCoins, open: open("payment"), isShown: hasBalance },
    {
      label: guideInPreparation === order.id ? "Preparando guia..." : "Enviar guia",
      icon: Share2,
      open: () => shareGuide?.(order),
      isShown: shareGuide !== undefined && getEnvios99GuideNumber(toFields(order)) !== "",
      isDisabled: guideInPreparation !== "",
    },
    { label: "Ver formulario", icon: ClipboardList, open: open("answers"), isShown: isPublicFormOrder(order) },
  ];
  return entries.filter(({ isShown = true }) => isShown);
}

function Badges({ entry: { order, dueDate }, page }: CardProps) {
  const due = describeCustomOrderDueDate(dueDate, page.today);
  const action = dueDate ? "Cambiar vencimiento" : "Asignar vencimiento";
  const isUnsent = toFields(order.localFirst).pendingSync === true;
  return (
    <div className="flex flex-wrap items-center gap-1.5">
      <button
        type="button"
        aria-label={nameWithValues(action, due.label)}
        title={action}
        onClick={() => page.show({ kind: "dueDate", orderId: order.id })}
        className="grid place-items-center pointer-coarse:min-h-11"
      >
        <QuorviStatusBadge tone={due.tone} className="border border-line hover:border-ink">
          {due.label}
        </QuorviStatusBadge>
      </button>
      {customOrderShips(order) && <QuorviStatusBadge>Con entrega/envio</QuorviStatusBadge>}
      {isUnsent && <QuorviStatusBadge tone="warning">Pendiente de sincronizar</QuorviStatusBadge>}
    </div>
  );
}

function Payments({ order, onOpen }: { order: Fields; onOpen: () => void }) {
  const figures = [
    ["Saldo abonado", formatMoney(getCustomOrderPaidAmount(order))],
    ["Saldo restante", formatMoney(getCustomOrderBalanceDue(order))],
  ];
  return (
    <button
      type="button"
      aria-label={nameWithValues("Ver historial de abonos", ...figures.map((figure) => figure.join(" ")))}
      onClick={onOpen}
      className="flex flex-col gap-1 rounded-control border border-transparent bg-surface-2 p-3 text-left text-small hover:border-muted"
    >
      <span className="flex justify-between gap-3">
        <span className="font-semibold">Pedido con abono</span>
        <span className="text-muted underline">Ver historial</span>
      </span>
      {figures.map(([label, amount]) => (
        <span key={label} className="flex justify-between gap-3 tabular-nums">
          <span className="text-muted">{label}</span>
          <span className="whitespace-nowrap font-semibold">{amount}</span>
        </span>
      ))}
    </button>
  );
}

function CreditDue({ amount }: { amount: number }) {
  return (
    <div className="flex flex-col gap-1 rounded-control bg-surface-2 p-3 text-small">
      <p className="flex justify-between gap-3 font-semibold">
        Fiado: debe
        <span className="whitespace-nowrap tabular-nums">{formatMoney(amount)}</span>
      </p>
      <p className="text-muted">Lo cobra un administrador en Fiados</p>
    </div>
  );
}

function NextStep({ entry: { order, next }, page }: CardProps) {
  if (isAwaitingCustomOrderFinalPayment(order)) {
    const pay = () => page.show({ kind: "finalPayment", orderId: order.id });
    return <QuorviPrimaryButton onClick={pay}>Confirmar pagado</QuorviPrimaryButton>;
  }
  if (!next) return null;
  return (
    <QuorviSecondaryButton icon={ArrowRight} onClick={() => page.changes.moveToStatus(order, next)}>
      {next.label}
    </QuorviSecondaryButton>
  );
}
