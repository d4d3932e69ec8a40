import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { formatMoney } from "../../../core/rules/money";
import { isVoid } from "../../../core/rules/orderState";
import { toAmount } from "../../../core/rules/recordAmounts";
import { asArray, firstText, toText, toValidDate } from "../../../core/rules/text";
import { buildWhatsAppChatLink } from "../../../core/rules/whatsApp";
import { parseIsoDateAtNoon } from "../../../ui/controls/calendarDates";
import { nameWithValues } from "../../../ui/controls/nameWithValues";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { WhatsAppChatLink } from "../../../ui/feedback/WhatsAppChatLink";
import { type CreditEntry, getShownLayaway } from "../creditList";
import { getLayawayDueState, isLayawayPaid, type LayawayDueState } from "../creditStatus";
import { getLayawayNextDueDate } from "../layawayDates";
import {
  getLayawayPendingInstallmentCount,
  getLayawayRemainingBalance,
  hasLayawayInstallmentPlan,
} from "../layawayPayments";
import { getLayawayEditBlockReason } from "../layawayTotalEdit";
import type { CreditRecord } from "../paymentActions";
import type { OpenSheets } from "./CreditSheets";
import { PaymentControls } from "./PaymentControls";
import type { Payments } from "./usePayments";

interface LayawayCardProps {
  entry: CreditEntry;
  today: string;
  payments: Payments;
  show: (sheets: Partial<OpenSheets>) => void;
  onEditLayawayOrder?: (layaway: CreditRecord, order: CreditRecord | null) => unknown;
}

/** Shows who owes how much until when, with the ways to pay. */
export function LayawayCard({ entry, today, payments, show, onEditLayawayOrder }: LayawayCardProps) {
  const layaway = getShownLayaway(entry);
  const isOpen = !isVoid(layaway) && !isLayawayPaid(layaway);
  return (
    <article className="flex min-w-0 flex-col gap-3 rounded-card border border-line bg-surface p-3 sm:p-4">
      <CardHeader entry={entry} layaway={layaway} today={today} show={show} />
      <Figures layaway={layaway} />
      <Terms layaway={layaway} onShowPayments={() => show({ paymentsOf: layaway.id })} />
      {onEditLayawayOrder && getLayawayEditBlockReason(layaway) === "" && (
        <QuorviSecondaryButton
          disabled={payments.isBusy(layaway)}
          onClick={() => onEditLayawayOrder(entry.layaway, entry.order)}
        >
          Editar pedido fiado
        </QuorviSecondaryButton>
      )}
      {isOpen && (
        <PaymentControls
          layaway={layaway}
          payments={payments}
          onAsk={(amount) => show({ decision: { layawayId: layaway.id, amount } })}
        />
      )}
    </article>
  );
}

interface CardHeaderProps extends Pick<LayawayCardProps, "entry" | "today" | "show"> {
  layaway: CreditRecord;
}

function CardHeader({ entry, layaway, today, show }: CardHeaderProps) {
  const name = firstText(layaway.customerName);
  return (
    <header className="flex flex-col">
      <div className="flex items-center justify-between gap-2">
        <button
          type="button"
          onClick={() => show({ customerOf: layaway.id })}
          className="min-h-11 min-w-0 truncate text-left font-semibold hover:underline"
        >
          {name || "Cliente"}
        </button>
        <div className="flex shrink-0 items-center gap-2">
          <StatusChip layaway={layaway} />
          <ChatLink entry={entry} name={name} />
        </div>
      </div>
      <OrderLines entry={entry} layaway={layaway} today={today} onOpen={() => show({ detailOf: layaway.id })} />
    </header>
  );
}

function StatusChip({ layaway }: { layaway: CreditRecord }) {
  if (isVoid(layaway)) return <QuorviStatusBadge state="canceled">Anulado</QuorviStatusBadge>;
  return isLayawayPaid(layaway) ? (
    <QuorviStatusBadge state="paid">Pagado</QuorviStatusBadge>
  ) : (
    <QuorviStatusBadge state="unpaid">Con saldo</QuorviStatusBadge>
  );
}

function ChatLink({ entry: { layaway, customer }, name }: { entry: CreditEntry; name: string }) {
  const snapshot: Fields = toFields(layaway.customerSnapshot);
  const href = buildWhatsAppChatLink({ phone: firstText(layaway.customerPhone, snapshot.phone, customer?.phone) });
  return <WhatsAppChatLink href={href} label={`Escribir por WhatsApp a ${name || "cliente"}`} />;
}

const DUE_TONES: Partial<Record<LayawayDueState, string>> = {
  overdue: "text-bad",
  today: "text-bad",
  tomorrow: "text-warn",
};

interface OrderLinesProps extends Pick<LayawayCardProps, "entry" | "today"> {
  layaway: CreditRecord;
  onOpen: () => void;
}

function OrderLines({ entry: { order }, layaway, today, onOpen }: OrderLinesProps) {
  const number = firstText(order?.orderNumber, layaway.orderNumber);
  const dueDate = isVoid(layaway) ? undefined : parseIsoDateAtNoon(getLayawayNextDueDate(layaway));
  const items = [order?.items, layaway.items].map(asArray).find(({ length }) => length > 0) ?? [];
  const countText = items.length === 1 ? "1 producto" : `${items.length} productos`;
  const dueText = dueDate ? `Próximo cobro: ${dueDate.toLocaleDateString()}` : "Sin fecha de cobro";
  return (
    <button
      type="button"
      onClick={onOpen}
      aria-label={nameWithValues(`Ver detalle del pedido ${number || firstText(order?.id)}`, dueText, countText)}
      className="-mx-2 rounded-control px-2 py-1 text-left text-muted text-small tabular-nums hover:bg-surface-2"
    >
      <span className="block">Pedido #{number || "sin número"}</span>
      <span className={`block ${(dueDate && DUE_TONES[getLayawayDueState(layaway, today)]) ?? ""}`}>{dueText}</span>
      <span className="block">
        {toValidDate(layaway.createdAt).toLocaleString()} · {countText}
      </span>
    </button>
  );
}

function Figures({ layaway }: { layaway: CreditRecord }) {
  const figures = [
    { label: "Total", amount: toAmount(layaway.total), tone: "" },
    { label: "Pagado", amount: toAmount(layaway.paidAmount), tone: "text-good" },
    ...(isVoid(layaway) ? [] : [{ label: "Saldo", amount: getLayawayRemainingBalance(layaway), tone: "text-bad" }]),
  ];
  return (
    <dl className="flex flex-wrap justify-between gap-x-4 gap-y-2 rounded-control bg-surface-2 p-3">
      {figures.map(({ label, amount, tone }) => (
        <div key={label}>
          <dt className="text-muted text-small">{label}</dt>
          <dd className={`whitespace-nowrap font-semibold tabular-nums ${tone}`}>{formatMoney(amount)}</dd>
        </div>
      ))}
    </dl>
  );
}

/** The last instalment is whatever is left. */
function describePlan(layaway: CreditRecord): string {
  const pending = getLayawayPendingInstallmentCount(layaway);
  return pending === 1
    ? `1 pendiente · ${formatMoney(getLayawayRemainingBalance(layaway))}`
    : `${pending} pendientes · ${formatMoney(layaway.installmentValue)} c/u`;
}

function Terms({ layaway, onShowPayments }: { layaway: CreditRecord; onShowPayments: () => void }) {
  const shipping = toFields(layaway.shipping);
  const terms = hasLayawayInstallmentPlan(layaway) ? describePlan(layaway) : "Sin plan de cuotas · valor libre";
  const city = firstText(shipping.city);
  const days = [...new Set(asArray(layaway.reminderDates).map(toText))];
  return (
    <div className="flex items-start justify-between gap-3 text-small tabular-nums">
      <div className="min-w-0">
        {!isVoid(layaway) && (
          <>
            <p>
              <span className="text-muted">Abonos:</span> {terms}
            </p>
            <p>
              <span className="text-muted">Recordatorios:</span> {days.length === 0 && "Sin fechas"}
              {days.map((day, place) => (
                <span key={day} className="inline-block whitespace-pre">
                  {day}
                  {place < days.length - 1 && ", "}
                </span>
              ))}
            </p>
          </>
        )}
        {Boolean(shipping.enabled) && (
          <p>
            <span className="text-muted">Envío:</span> {formatMoney(shipping.amount)}
            {city && ` · ${city}`}
          </p>
        )}
      </div>
      <QuorviSecondaryButton onClick={onShowPayments}>Ver</QuorviSecondaryButton>
    </div>
  );
}
