import { type ReactNode, useState } from "react";
import { firstText } from "../../core/rules/text";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { CopyableOrderNumber } from "../../ui/feedback/CopyableText";
import { usePosShell } from "../state/PosSaleProvider";
import { describeKitchenDetails } from "./kitchenDetails";
import type { StaffTable, TableDish, TableList, TableOrder } from "./tableService";
import type { TableServiceState } from "./useTableService";

interface ManagedTableProps {
  service: TableServiceState;
  list: TableList;
  table: StaffTable;
}

/** What a waiter can do at a table. Dishes that are ready come first, since they get cold. */
export function ManagedTable(props: ManagedTableProps) {
  const { list, table } = props;
  const having = (status: string) => table.openOrders.filter((order) => order.restaurantStatus === status);
  const [ready, received] = [having("ready"), having("received")];
  const toServe = list.canServe ? ready : [];
  const toCorrect = list.canCorrect ? received : [];
  const others = table.openOrders.filter((order) => ![...toServe, ...toCorrect].includes(order));
  return (
    <>
      {/* The device's copy has no orders. */}
      {!list.copy && table.openOrders.length === 0 && <p className="text-muted">{describeEmptyTable(table)}</p>}
      {table.calls.length > 0 && <Calls {...props} />}
      {toServe.length > 0 && <ReadyOrders {...props} orders={toServe} />}
      {others.length > 0 && <OtherOrders orders={others} />}
      {list.canTransfer && table.operationalStatus !== "free" && (
        <>
          <Transfer {...props} />
          <Relocation {...props} />
        </>
      )}
      {toCorrect.length > 0 && <Corrections {...props} orders={toCorrect} />}
    </>
  );
}

function describeEmptyTable({ awaitsFirstOrder, operationalStatus }: StaffTable): string {
  if (awaitsFirstOrder) return "Sus comensales ya están sentados y todavía no han pedido.";
  return operationalStatus === "occupied"
    ? "Está unida a otra mesa y comparte su cuenta. Todavía no tiene pedidos propios."
    : "No tiene pedidos abiertos.";
}

function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section aria-label={title} className="flex flex-col gap-2 border-line border-t pt-4">
      <h3 className="font-semibold">{title}</h3>
      {children}
    </section>
  );
}

const OrderNumber = ({ order }: { order: TableOrder }) => (
  <CopyableOrderNumber value={firstText(order.orderNumber, order.id)} className="font-medium" />
);

const DishList = ({ order }: { order: TableOrder }) => (
  <ul className="mt-1 flex flex-col gap-1">
    {order.items.map((dish) => (
      <li key={dish.lineId} className="flex flex-wrap items-center gap-x-2">
        {dish.quantity} × {dish.productName}
        <DishState dish={dish} />
      </li>
    ))}
  </ul>
);

/** Whether a dish can be fetched, or won't come: its news was on the screen for a few seconds only. */
function DishState({ dish: { state } }: { dish: TableDish }) {
  if (!state) return null;
  return (
    <>
      <QuorviStatusBadge tone={state.tone} label={state.label} />
      {state.missingReason && <span className="text-warn">{state.missingReason}</span>}
    </>
  );
}

function ReadyOrders({ service, orders }: ManagedTableProps & { orders: readonly TableOrder[] }) {
  return (
    <Section title="Listo para llevar a mesa">
      <ul className="flex flex-col gap-2">
        {orders.map((order) => (
          <li
            key={order.id}
            className="flex flex-wrap items-center justify-between gap-3 rounded-control bg-good-ground p-3"
          >
            <div className="min-w-0 flex-1">
              <OrderNumber order={order} />
              <DishList order={order} />
            </div>
            <QuorviPrimaryButton disabled={service.isChanging} onClick={() => service.serve(order)}>
              Marcar entregada
            </QuorviPrimaryButton>
          </li>
        ))}
      </ul>
    </Section>
  );
}

function Calls({ service, table }: ManagedTableProps) {
  return (
    <Section title="Solicitudes de mesa">
      <ul className="flex flex-col gap-2">
        {table.calls.map((call) => (
          <li key={call.id} className="flex items-center justify-between gap-3 rounded-control bg-bad-ground p-3">
            <span className="font-medium">{call.text}</span>
            <QuorviSecondaryButton
              aria-label={`Atendida: ${call.text}`}
              disabled={service.isChanging}
              onClick={() => service.settleCall(call)}
            >
              Atendida
            </QuorviSecondaryButton>
          </li>
        ))}
      </ul>
    </Section>
  );
}

/** Orders for which there is nothing to do but wait. Guests ask about them. */
function OtherOrders({ orders }: { orders: readonly TableOrder[] }) {
  return (
    <Section title="Pedidos de la mesa">
      <ul className="flex flex-col gap-3">
        {orders.map((order) => (
          <li key={order.id}>
            <OrderNumber order={order} /> · {order.statusLabel}
            <DishList order={order} />
          </li>
        ))}
      </ul>
    </Section>
  );
}

function Transfer({ service, list }: ManagedTableProps) {
  const [targetId, setTargetId] = useState("");
  const ownId = usePosShell(({ settings }) => settings.selectedProfile?.id);
  const waiters = list.transferTargets.filter(({ id }) => id !== ownId);
  const target = waiters.find(({ id }) => id === targetId);
  return (
    <Section title="Transferir mesa">
      <div className="grid gap-2 sm:grid-cols-[1fr_auto]">
        <QuorviSelect
          ariaLabel="Mesero"
          modalTitle="Transferir mesa"
          placeholder="Selecciona un mesero"
          value={target?.id}
          options={waiters.map(({ id, name }) => ({ value: id, label: name }))}
          onChange={setTargetId}
        />
        <QuorviSecondaryButton
          disabled={!target || service.isChanging}
          onClick={async () => {
            if (target && (await service.transfer(target.id))) setTargetId("");
          }}
        >
          Transferir
        </QuorviSecondaryButton>
      </div>
    </Section>
  );
}

function Relocation({ service, list, table }: ManagedTableProps) {
  const [targetId, setTargetId] = useState("");
  const others = list.tables.filter(({ id }) => id !== table.id);
  const free = others.filter(({ operationalStatus }) => operationalStatus === "free");
  const joined = others.filter(({ accountId }) => accountId !== "" && accountId === table.accountId);
  const target = [...joined, ...free].find(({ id }) => id === targetId);
  const relocate = async (action: "move" | "merge") => {
    if (target && (await service.relocate(target.id, action))) setTargetId("");
  };
  return (
    <Section title="Mover o unir con una mesa libre">
      <QuorviSelect
        ariaLabel="Mesa libre"
        modalTitle="Mover o unir"
        placeholder="Selecciona una mesa libre"
        value={target?.id}
        options={[
          ...joined.map(({ id, name }) => ({ value: id, label: `${name} · misma cuenta` })),
          ...free.map(({ id, name }) => ({ value: id, label: name })),
        ]}
        onChange={setTargetId}
      />
      <div className="grid grid-cols-2 gap-2">
        <QuorviSecondaryButton disabled={!target || service.isChanging} onClick={() => relocate("move")}>
          Mover cuenta
        </QuorviSecondaryButton>
        <QuorviSecondaryButton
          disabled={!target || joined.includes(target) || service.isChanging}
          onClick={() => relocate("merge")}
        >
          Unir mesa
        </QuorviSecondaryButton>
      </div>
      <p className="text-muted text-small">
        Mover traslada la cuenta; unir conserva ambas mesas bajo la misma cuenta.
        {joined.length > 0 && ` Para dejar libre ${table.name}, muévela a la otra mesa de su cuenta.`}
      </p>
    </Section>
  );
}

function Corrections({ service, orders }: ManagedTableProps & { orders: readonly TableOrder[] }) {
  const [reason, setReason] = useState("");
  return (
    <Section title="Corrección autorizada">
      <QuorviTextField
        label="Motivo"
        placeholder="Motivo obligatorio"
        maxLength={180}
        value={reason}
        onChange={({ target }) => setReason(target.value)}
      />
      <ul className="flex flex-col divide-y divide-line">
        {orders.flatMap((order) =>
          order.items.map((dish) => {
            const { lineId, productName, quantity } = dish;
            const correct = async (left: number) => {
              if (await service.correct(order, { lineId, quantity: left }, reason)) setReason("");
            };
            return (
              <li key={`${order.id}/${lineId}`} className="flex flex-wrap items-center justify-between gap-2 py-2">
                <div className="min-w-0 flex-1">
                  <p className="flex flex-wrap items-center gap-x-2 font-medium">
                    {productName} <DishState dish={dish} />
                  </p>
                  <p className="text-muted text-small">
                    <OrderNumber order={order} /> · Cant. {quantity}
                  </p>
                  <p className="text-small">{describeKitchenDetails(dish)}</p>
                </div>
                {quantity > 1 && (
                  <QuorviSecondaryButton
                    aria-label={`Quitar una unidad de ${productName}`}
                    disabled={service.isChanging}
                    onClick={() => correct(quantity - 1)}
                  >
                    −1
                  </QuorviSecondaryButton>
                )}
                <QuorviSecondaryButton
                  aria-label={`Retirar ${productName}`}
                  disabled={service.isChanging}
                  onClick={() => correct(0)}
                >
                  Retirar
                </QuorviSecondaryButton>
              </li>
            );
          }),
        )}
      </ul>
      <p className="text-muted text-small">Disponible solo antes de que cocina inicie. Cada cambio queda auditado.</p>
    </Section>
  );
}
