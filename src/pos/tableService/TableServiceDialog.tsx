/*
 * Renders one modal with two views over the same tables: writing a kitchen ticket from the cart,
 * and managing a table that has ordered. The view is derived from the sale store's `dialog` value,
 * so the tabs and the footer button switch it by writing to that store. `useTableService` supplies
 * the list, the table being served and the guest count; the picker writes its choice through that
 * hook, and the details below follow from it. Submitting in the order view hands the stores, table
 * and guest count to `sendTicket`, which reads the cart itself.
 */
import { CalendarClock, Send, TriangleAlert } from "lucide-react";
import { useRef } from "react";
import { flushSync } from "react-dom";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTabs } from "../../ui/controls/QuorviSegmentedControl";
import { UnitStepper } from "../../ui/controls/UnitStepper";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { ManagedTable } from "./ManagedTable";
import { sendTicket } from "./sendTicket";
import { TablePicker } from "./TablePicker";
import { useTableService } from "./useTableService";

const EMPTY_CART = "Agrega platos o bebidas antes de crear una comanda.";
const CORRECTIONS = "Las correcciones solo están disponibles antes de que cocina comience a preparar.";
const OTHERS_CORRECT = "Para corregir un pedido, avísale a un administrador antes de que cocina comience a preparar.";
/**
 * The stepper's handler replaces larger numbers, so typing 250 leaves "100" in the field. The
 * lower end is also kept by `buildTicket`: an emptied field becomes 0 on submit, and is sent as 1
 * guest.
 */
const MOST_GUESTS = 100;

/** Sends the cart to a table's kitchen ticket, or looks after a table that has ordered. */
export default function TableServiceDialog({ onClose }: { onClose: () => void }) {
  // The stores are passed on whole so that `sendTicket` reads the cart as it is at the moment of
  // sending, not as it was at the last render.
  const stores = usePosStores();
  // Every value other than "table-order" counts as the manage view.
  const view = usePosSale(({ dialog }) => (dialog === "table-order" ? "order" : "manage"));
  const isEmpty = usePosSale(({ cart }) => cart.length === 0);
  // For display only: a new ticket takes its note from the store. If an earlier ticket is still
  // unanswered, `sendTicket` repeats that one with the note, table and guests it was built with,
  // whatever is shown here.
  const orderNote = usePosSale((state) => state.orderNote);
  const isSending = usePosSale(({ isProcessing }) => isProcessing);
  const onReceiveGuests = usePosShell(({ actions }) => actions.onReceiveGuests);
  // The hook gets `onClose` because it closes the window itself when the tables can't be read.
  const service = useTableService(view, onClose);
  // `guestCount` is text, so the field can be empty while somebody types; it becomes a number on
  // submit.
  const { list, table, guestCount, setGuestCount } = service;
  /** The part below the tables, which can fill a phone. */
  const details = useRef<HTMLDivElement>(null);
  // Reading the tables doesn't count as busy, because known tables can be chosen meanwhile. While
  // a ticket is being sent or a table changed, requests to close are ignored, so the window is
  // still there when the outcome comes.
  const isBusy = isSending || service.isChanging;
  const isOrder = view === "order";
  // A table that was picked survives the switch, as its id is in the sale store. One that wasn't
  // picked may not: with five tables and no choice, the manage view falls back to the first, while
  // the order view has no table and keeps its send button disabled.
  const show = (next: typeof view) =>
    stores.sale.setState({ dialog: next === "order" ? "table-order" : "table-service" });
  // The device's copy of the tables doesn't say so.
  const othersCorrect = list?.copy === "" && !list.canCorrect;
  // One permitted kind of change is enough for the tabs. Without a list there are none, and the
  // footer button leads from the manage view to a new order.
  const hasTabs = list?.canTransfer || list?.canCorrect || list?.canServe;
  return (
    <QuorviModal
      isOpen
      onClose={() => !isBusy && onClose()}
      title={isOrder ? "Nueva comanda" : "Gestionar mesa"}
      maxWidth="sm:max-w-2xl"
      mobileFull
      allowTouchScroll
      backLayerId="pos:restaurant-waiter-order"
      backLayerLabel="Servicio de mesa"
      backLayerPriority={720}
    >
      <CheckedForm
        onSubmit={() => table && isOrder && sendTicket(stores, table, Number(guestCount))}
        className="flex min-h-full flex-col gap-4"
      >
        {hasTabs && (
          <QuorviTabs
            aria-label="Acciones de servicio"
            value={view}
            onChange={show}
            options={[
              { value: "order", label: "Nuevo pedido", disabled: isEmpty, title: isEmpty ? EMPTY_CART : undefined },
              { value: "manage", label: "Mesa activa" },
            ]}
          />
        )}
        <p className="text-muted text-small">
          {isOrder
            ? "Elige la mesa y confirma sus comensales. Esta selección se enviará como una nueva comanda sin mezclarla con el cobro de la cuenta."
            : `Administra la mesa seleccionada. ${othersCorrect ? OTHERS_CORRECT : CORRECTIONS}`}
        </p>
        {!isOrder && onReceiveGuests && (
          <QuorviSecondaryButton
            icon={CalendarClock}
            disabled={isBusy}
            onClick={() => {
              // No busy check is needed here, unlike in the modal's own `onClose`, because the
              // button is disabled while `isBusy`.
              onClose();
              onReceiveGuests();
            }}
          >
            Reservas y espera
          </QuorviSecondaryButton>
        )}
        <TablePicker
          service={service}
          onSelect={(id) => {
            // The chosen table has to be in the page before the next line measures it. Without
            // `flushSync` React could render after this handler, and the first pick would scroll
            // to a block that doesn't show the table yet.
            flushSync(() => service.select(id));
            // "nearest" scrolls no further than needed, and not at all where the details are
            // already in full view.
            details.current?.scrollIntoView({ block: "nearest" });
          }}
        />
        <div ref={details} className="flex scroll-my-4 flex-col gap-4">
          {table && <h2 className="font-semibold text-title">{table.name}</h2>}
          {table?.allergyWarning && (
            <p className="flex items-center gap-2 rounded-control bg-bad-ground px-3 py-2 font-bold text-bad text-input">
              <TriangleAlert size={20} aria-hidden className="shrink-0" />
              {table.allergyWarning}
            </p>
          )}
          {isOrder && table && (
            <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-1">
              <span aria-hidden className="font-medium">
                Comensales en la mesa
              </span>
              <div className="w-40">
                <UnitStepper
                  name="comensales"
                  labels={{ less: "Un comensal menos", amount: "Comensales en la mesa", more: "Un comensal más" }}
                  min={1}
                  value={guestCount}
                  onChange={(typed) => setGuestCount(Number(typed) > MOST_GUESTS ? String(MOST_GUESTS) : typed)}
                />
              </div>
              <p className="basis-full text-muted text-small">
                Si la mesa ya está abierta, Quorvi agregará solamente los nuevos comensales.
              </p>
            </div>
          )}
          {!isOrder && table && list && <ManagedTable key={table.id} service={service} list={list} table={table} />}
          {isOrder && orderNote && (
            <p className="rounded-control bg-surface-2 px-3 py-2">
              <span className="font-medium">Nota para cocina:</span> {orderNote}
            </p>
          )}
        </div>
        <ModalActions className="mt-auto">
          <QuorviSecondaryButton onClick={onClose} disabled={isBusy}>
            {isOrder ? "Cancelar" : "Cerrar"}
          </QuorviSecondaryButton>
          {isOrder ? (
            <QuorviPrimaryButton
              type="submit"
              icon={Send}
              disabled={isEmpty || !table || service.isChanging}
              loading={isSending}
            >
              Enviar comanda
            </QuorviPrimaryButton>
          ) : (
            <QuorviPrimaryButton
              disabled={isEmpty}
              title={isEmpty ? EMPTY_CART : undefined}
              onClick={() => show("order")}
            >
              Nuevo pedido
            </QuorviPrimaryButton>
          )}
        </ModalActions>
      </CheckedForm>
    </QuorviModal>
  );
}
