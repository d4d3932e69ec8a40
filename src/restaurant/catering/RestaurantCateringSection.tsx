/*
 * Shows a restaurant's catering events with the actions their status allows, and opens the dialogs
 * that quote an event or turn it into an order. Loading, saving and status changes all go through
 * `useCateringEvents`; the section itself remembers just which dialog is open and for what. An
 * event goes from quoted to confirmed, then to activated and completed, and can be canceled in the
 * first two states. Saving an edited event that was confirmed takes it back to quoted.
 */
import { Plus, RefreshCw } from "lucide-react";
import { type ReactNode, useState } from "react";
import { formatDateAndTime } from "../../core/rules/dateTexts";
import { formatMoney } from "../../core/rules/money";
import { countOf } from "../../core/rules/text";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import type { StatusTone } from "../../ui/controls/statusTones";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { FoldedSection } from "../../ui/FoldedSection";
import { WhatsAppLogoIcon } from "../../ui/feedback/WhatsAppLogoIcon";
import type { RestaurantTaskProps } from "../settings/hub/restaurantHub";
import { ActivationDialog } from "./ActivationDialog";
import {
  CATERING_SERVICE_MODE_LABELS,
  CATERING_STATUS_LABELS,
  type CateringEvent,
  type CateringStatus,
} from "./cateringEvent";
import { type CateringQuote, createEmptyCateringQuote, isCateringOver, toCateringQuote } from "./cateringQuote";
import { QuoteDialog } from "./QuoteDialog";
import { sendCateringQuote } from "./sendQuote";
import { type CateringEvents, useCateringEvents } from "./useCateringEvents";

/** A restaurant's book of events and of orders for other days. Whatever is done here counts at once. */
export default function RestaurantCateringSection({ hub }: RestaurantTaskProps) {
  // The one instance of this state. Cards and dialogs receive it from here, so they share the same
  // events and the same busy flag; a second call of the hook would keep its own.
  const catering = useCateringEvents(hub);
  // Holds the finished form and not the event, because a new quote has no event. Undefined means
  // closed, and each opening mounts a fresh dialog that starts from this form.
  const [quote, setQuote] = useState<{ form: CateringQuote; isConfirmed: boolean }>();
  const [activated, setActivated] = useState<CateringEvent>();
  const { events, status, isBusy } = catering;
  // The wrapper passes on the event alone. Given directly to `filter`, `isCateringOver` would also
  // receive the index as its second argument.
  const isOver = (event: CateringEvent) => isCateringOver(event);
  // `filter` makes a new array, so `reverse` does not disturb the hook's own list. Finished events
  // run opposite to the loaded order: a, b, c is shown as c, b, a. While nothing is loaded the
  // list is empty and its section is left out.
  const over = events?.filter(isOver).reverse() ?? [];
  // Both lists draw their cards through this, so an event that ends moves to the folded list with
  // the same look. `isConfirmed` is noted on opening, for the warning in the quote dialog.
  const renderEvent = (event: CateringEvent) => (
    <EventCard
      key={event.id}
      hub={hub}
      event={event}
      catering={catering}
      onEdit={() => setQuote({ form: toCateringQuote(event), isConfirmed: event.status === "confirmed" })}
      onActivate={() => setActivated(event)}
    />
  );
  return (
    <div data-quorvi-restaurant-catering="true">
      <SettingsBlock
        title="Catering, eventos y pedidos programados"
        text="Cotiza y confirma con anticipación. Las existencias de insumos solo se descuentan al crear explícitamente el pedido."
      >
        <div className="flex flex-wrap gap-2 max-sm:*:grow">
          <QuorviSecondaryButton
            icon={RefreshCw}
            aria-label="Actualizar eventos y pedidos programados"
            loading={status === "loading"}
            onClick={() => void catering.load()}
          >
            Actualizar
          </QuorviSecondaryButton>
          <QuorviPrimaryButton
            icon={Plus}
            disabled={isBusy}
            onClick={() => setQuote({ form: createEmptyCateringQuote(), isConfirmed: false })}
          >
            Nueva cotización
          </QuorviPrimaryButton>
        </div>
        {!events && <MissingEvents catering={catering} />}
        {events?.length === 0 && <EmptyPlace text="Aún no hay eventos ni pedidos programados." />}
        <EventList>{events?.filter((event) => !isOver(event)).map(renderEvent)}</EventList>
        {over.length > 0 && (
          <FoldedSection title="Terminados y cancelados" status={String(over.length)}>
            <EventList>{over.map(renderEvent)}</EventList>
          </FoldedSection>
        )}
      </SettingsBlock>
      {quote && <QuoteDialog hub={hub} catering={catering} {...quote} onClose={() => setQuote(undefined)} />}
      {activated && (
        <ActivationDialog
          eventName={activated.eventName}
          activate={() => catering.activate(activated)}
          onClose={() => setActivated(undefined)}
        />
      )}
    </div>
  );
}

/** Stands in place of the events until they are loaded, so that nobody reads that there are none. */
function MissingEvents({ catering: { status, load } }: { catering: CateringEvents }) {
  // Rendered only while `events` is undefined. Any status other than loading then counts as a
  // failed request and offers to try again, whereas a loaded but empty list gets its own text from
  // the section.
  if (status === "loading") return <EmptyPlace text="Consultando eventos…" />;
  return (
    <EmptyPlace
      title="No fue posible consultar los eventos."
      text="Revisa la conexión e inténtalo de nuevo."
      action={{ label: "Reintentar", open: () => void load({ isQuiet: true }) }}
    />
  );
}

/**
 * `empty:hidden` takes a list without cards out of the layout, so it leaves no gap while loading
 * or when no event is open.
 */
const EventList = ({ children }: { children: ReactNode }) => (
  <ul className="flex flex-col gap-3 empty:hidden">{children}</ul>
);

/**
 * Typed over the full union, so a status added to `CateringStatus` does not compile until it has a
 * tone here.
 */
const statusTones: Readonly<Record<CateringStatus, StatusTone>> = {
  quoted: "warning",
  confirmed: "info",
  activated: "violet",
  completed: "success",
  canceled: "danger",
};

interface EventCardProps extends RestaurantTaskProps {
  event: CateringEvent;
  catering: CateringEvents;
  /**
   * Opening the dialogs is left to the section, which holds their state; the other status changes
   * are made by the card itself through `catering.move`.
   */
  onEdit: () => void;
  onActivate: () => void;
}

/**
 * The status decides the buttons. Quoted and confirmed events can be edited, sent and canceled;
 * beyond that a quoted one can be confirmed and a confirmed one can become an order. An activated
 * event can only be completed, and a completed or canceled one has no buttons.
 */
function EventCard({ hub, event, catering, onEdit, onActivate }: EventCardProps) {
  const { eventName, serviceAt, serviceMode, guestCount, lines, total, orderNumber } = event;
  // Empty details are dropped before joining, so no separator stands alone, and without any detail
  // the whole line is left out.
  const customer = [event.customerName, event.customerPhone, event.venue].filter(Boolean);
  // The cast serves the lookups below. A status that has no label is shown as it came and gets no
  // buttons, since none of the comparisons match.
  const status = event.status as CateringStatus;
  const isOpen = status === "quoted" || status === "confirmed";
  const service = [
    formatDateAndTime(serviceAt, "Fecha pendiente"),
    CATERING_SERVICE_MODE_LABELS[serviceMode],
    countOf(guestCount, "persona", "personas"),
  ];
  // Counts lines, not portions: 25 plates of one dish read "1 ítem". An activated event with that
  // line and order R-1 ends in "Pedido R-1". The `false` or empty entry left by a missing order is
  // filtered out before joining.
  const order = [
    countOf(lines.length, "ítem", "ítems"),
    formatMoney(total),
    // An open event has no order, or one that was voided.
    !isOpen && orderNumber && `Pedido ${orderNumber}`,
  ];
  // Works from the event as loaded and does not go through `catering`, so it leaves the status
  // alone and its button stays usable while a change is being saved.
  const send = () =>
    sendCateringQuote(event, { restaurantName: hub.storeName, showNotification: hub.showNotification });
  // Shared by the buttons that edit the event or move it on. The busy flag is common to all cards,
  // so a change under way on one event disables these buttons on the others too.
  const act = { disabled: catering.isBusy, className: "whitespace-nowrap" };
  return (
    <li className="flex flex-col gap-3 rounded-card border border-line p-4">
      <div>
        <div className="flex flex-wrap items-center justify-between gap-2">
          <h4 className="min-w-0 break-words font-semibold text-input">{eventName}</h4>
          <QuorviStatusBadge tone={statusTones[status]} label={CATERING_STATUS_LABELS[status] ?? event.status} />
        </div>
        <p className="mt-1 tabular-nums">{service.join(" · ")}</p>
        <p className="text-muted tabular-nums">{order.filter(Boolean).join(" · ")}</p>
        {customer.length > 0 && <p className="break-words text-muted text-small">{customer.join(" · ")}</p>}
      </div>
      {(isOpen || status === "activated") && (
        <div className="flex flex-wrap gap-2 max-sm:*:grow">
          {isOpen && (
            <QuorviSecondaryButton {...act} aria-label={`Editar cotización ${eventName}`} onClick={onEdit}>
              Editar
            </QuorviSecondaryButton>
          )}
          {status === "quoted" && (
            <QuorviSecondaryButton
              {...act}
              aria-label={`Confirmar cotización ${eventName}`}
              onClick={() => catering.move(event, "confirmed")}
            >
              Confirmar cotización
            </QuorviSecondaryButton>
          )}
          {status === "confirmed" && (
            <QuorviSecondaryButton {...act} aria-label={`Crear pedido para ${eventName}`} onClick={onActivate}>
              Crear pedido
            </QuorviSecondaryButton>
          )}
          {status === "activated" && (
            <QuorviSecondaryButton
              {...act}
              aria-label={`Completar evento ${eventName}`}
              onClick={() => catering.move(event, "completed")}
            >
              Completar evento
            </QuorviSecondaryButton>
          )}
          {isOpen && (
            <>
              <QuorviSecondaryButton
                icon={WhatsAppLogoIcon}
                aria-label={`Enviar cotización ${eventName}`}
                onClick={send}
              >
                Enviar
              </QuorviSecondaryButton>
              <QuorviSecondaryButton
                disabled={catering.isBusy}
                className="whitespace-nowrap enabled:text-bad sm:ml-auto"
                aria-label={`Cancelar cotización ${eventName}`}
                onClick={() => catering.move(event, "canceled")}
              >
                Cancelar cotización
              </QuorviSecondaryButton>
            </>
          )}
        </div>
      )}
    </li>
  );
}
