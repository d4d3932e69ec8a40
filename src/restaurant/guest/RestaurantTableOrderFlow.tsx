/*
 * Draws a guest's own order at a restaurant table, from the chosen dishes and their total to the
 * button that finalizes the choice. The component keeps no state itself: it comes from
 * useTableOrder, which takes the same props, and changes go back through that hook's methods or
 * through the callbacks that the dish rows receive. Once the choice is finalized, TableReadyDialog
 * takes over with the same order object, and from there the whole table's order is created. An
 * error shows here only until then, because the dialog has its own place for it.
 */
import { BellRing, HandHelping, ReceiptText } from "lucide-react";
import type { CSSProperties } from "react";
import { formatMoney } from "../../core/rules/money";
import { AmountLine } from "../../ui/AmountLine";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { OrderFault } from "./OrderFault";
import { type TableDishActions, TableDishRow } from "./TableDishRow";
import { TableReadyDialog } from "./TableReadyDialog";
import type { TableServiceRequestType } from "./tableRequests";
import { type TableDish, type TableOrderServices, type TableOrderState, useTableOrder } from "./useTableOrder";

/**
 * Joins what the hook needs with what the dish rows call, so that one props object can go to both
 * unchanged. Dish stays generic so that the callbacks get the caller's own dish type back.
 */
export interface TableOrderFlowProps<Dish extends TableDish> extends TableOrderServices<Dish>, TableDishActions<Dish> {
  tableLabel?: string;
  /** The store's colours, for the main buttons. */
  actionStyle?: CSSProperties;
  /** The theme for the dialogs, which lie outside the page's own element. */
  themeStyle?: CSSProperties;
}

/**
 * Limits only what can be typed. Trimming and refusing a blank name happen in the hook, when the
 * guest finalizes.
 */
const LONGEST_NAME = 80;

/**
 * The order that a guest at a table has put together. It waits for the others' orders, and one of the guests sends all
 * of them at once.
 */
export default function RestaurantTableOrderFlow<Dish extends TableDish>(props: TableOrderFlowProps<Dish>) {
  // The badge below counts entries and not portions: one dish with quantity 2 reads "1 elección".
  const { items, tableLabel = "Tu mesa", actionStyle } = props;
  // Called once here and handed down, so that this view, the service buttons and the dialog read
  // the same busy, error and finalized values.
  const order = useTableOrder(props);
  // busy names the action that is running and is empty when none is. Any value disables the
  // finalize button, but only "finalize" makes it show as loading.
  const { busy, isSeparate } = order;
  // An empty order can't be finalized. The store's colours are left off then, and while busy,
  // because an inline style would cover the look of a disabled button.
  const isEmpty = items.length === 0;
  return (
    <div className="flex flex-col gap-4">
      <header className="flex items-center justify-between gap-3">
        <div className="min-w-0">
          <p className="text-muted text-small">Pedido de mesa</p>
          <h3 className="truncate font-semibold text-title">{tableLabel}</h3>
        </div>
        <QuorviStatusBadge label={items.length === 1 ? "1 elección" : `${items.length} elecciones`} tone="neutral" />
      </header>
      {isEmpty ? (
        <p className="py-6 text-center text-muted">Tu pedido está vacío.</p>
      ) : (
        <ul className="flex flex-col gap-2">
          {items.map((dish) => (
            <TableDishRow key={dish.cartKey} {...props} dish={dish} />
          ))}
        </ul>
      )}
      <AmountLine label="Total de tu elección" className="border-line border-t pt-3 font-bold">
        {formatMoney(order.total)}
      </AmountLine>
      <QuorviSwitch
        label="Pedido en cuenta separada para esta mesa"
        description="Tu consumo llegará a caja identificado por tu nombre y no se mezclará al cobrar."
        checked={isSeparate}
        onChange={({ target }) => order.changeCheck({ isSeparate: target.checked })}
      />
      {isSeparate && (
        <QuorviTextField
          id="restaurant-table-guest-name"
          label="¿A nombre de quién va esta cuenta?"
          placeholder="Tu nombre"
          autoComplete="given-name"
          maxLength={LONGEST_NAME}
          value={order.guestName}
          onChange={({ target }) => order.changeCheck({ guestName: target.value })}
        />
      )}
      <div className="rounded-card bg-surface-2 p-3 text-small">
        <p className="font-semibold">Finaliza solo cuando termines de elegir</p>
        <p className="text-muted">
          Presiona Finalizar para terminar tu elección. Aún no se enviará la orden a preparación; confirmen con los
          demás y luego una sola persona podrá crearla.
        </p>
      </div>
      {order.session && <Service order={order} />}
      <div data-quorvi-modal-footer="true" className="flex flex-col gap-2">
        {order.error && !order.finalized && <OrderFault text={order.error} />}
        <QuorviPrimaryButton
          className="w-full"
          style={isEmpty || busy ? undefined : actionStyle}
          disabled={isEmpty || busy !== ""}
          loading={busy === "finalize"}
          onClick={order.finalize}
        >
          {busy === "finalize" ? "Finalizando…" : "Finalizar mi elección"}
        </QuorviPrimaryButton>
      </div>
      <TableReadyDialog order={order} tableLabel={tableLabel} actionStyle={actionStyle} themeStyle={props.themeStyle} />
    </div>
  );
}

/**
 * The type is sent with the request and also finds the button that is loading: busy reads
 * "service-check" while the check is being asked for.
 */
const services: { type: TableServiceRequestType; label: string; icon: typeof BellRing }[] = [
  { type: "help", label: "Pedir ayuda", icon: HandHelping },
  { type: "check", label: "Solicitar cuenta", icon: ReceiptText },
  { type: "waiter", label: "Llamar mesero", icon: BellRing },
];

/** On a small phone there is no room left for the notice below the buttons. */
const bringIntoSight = (notice: HTMLElement | null) => notice?.scrollIntoView({ block: "nearest" });

/**
 * Shown only while there is a session, as a request is made for a table's visit. Any running
 * action locks all three buttons, a finalize included. The notice's ref is the same function on
 * each render, so React calls it when the paragraph appears and, with null, when it goes; a new
 * text in the same paragraph doesn't scroll again.
 */
function Service({ order }: { order: TableOrderState }) {
  return (
    <section className="flex flex-col gap-2">
      <h4 className="font-semibold">¿Necesitas atención en la mesa?</h4>
      <div className="grid grid-cols-3 gap-2">
        {services.map(({ type, label, icon }) => (
          <QuorviSecondaryButton
            key={type}
            icon={icon}
            className="flex-col px-1! text-small"
            disabled={order.busy !== ""}
            loading={order.busy === `service-${type}`}
            onClick={() => order.requestService(type)}
          >
            {label}
          </QuorviSecondaryButton>
        ))}
      </div>
      {order.notice && (
        <p ref={bringIntoSight} role="status" className="rounded-control bg-good-ground px-3 py-2 text-good text-small">
          {order.notice}
        </p>
      )}
    </section>
  );
}
