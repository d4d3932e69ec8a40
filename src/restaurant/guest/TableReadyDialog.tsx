/*
 * Shows up to two dialogs over the menu after a guest has finalized. The first is open while
 * order.finalized is set; it offers the steps of the round and, once order.created exists, shows
 * the sent order instead. The second opens over it while order.isWaiting is set, which happens
 * when somebody tries to create the order before everyone is known to be ready. The buttons only
 * call methods of the order object, and their effect comes back through its changed fields.
 */
import { CircleCheck, RefreshCw } from "lucide-react";
import type { CSSProperties } from "react";
import { QuorviButton, QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { OrderFault } from "./OrderFault";
import type { TableOrderState } from "./useTableOrder";

/**
 * Both styles may be undefined but can't be left out, so a caller that forgets to pass one on gets
 * a type error.
 */
interface TableReadyDialogProps {
  order: TableOrderState;
  tableLabel: string;
  actionStyle: CSSProperties | undefined;
  themeStyle: CSSProperties | undefined;
}

/** Covers the menu while a guest's finished choice waits for the others, so that it can't be changed unnoticed. */
export function TableReadyDialog({ order, tableLabel, actionStyle, themeStyle }: TableReadyDialogProps) {
  // finalized alone keeps the first dialog open; created only swaps its content. That is why the
  // number of a sent order stays in view until the guest asks for another one.
  const { finalized, created, isWaiting, joinedCount, readyCount } = order;
  // With 3 joined and 2 ready this is 1, and the sentence below takes its singular forms.
  const waiting = joinedCount - readyCount;
  // The first dialog gets no onClose, so a guest gets out of it through its buttons. The second
  // can be closed, which only stops the waiting notice; its higher z-index, 500 against 400, keeps
  // it above the first, which stays open beneath. Both need themeStyle for themselves.
  return (
    <>
      <QuorviModal
        isOpen={finalized !== null}
        title="Tu elección está lista"
        maxWidth="sm:max-w-md"
        zIndex="z-400"
        overlayClassName="quorvi-public-catalog-modal"
        panelStyle={themeStyle}
      >
        <div className="flex flex-col gap-4">
          <p className="flex items-center gap-2 font-semibold text-good">
            <CircleCheck size={24} aria-hidden />
            {tableLabel}
          </p>
          {created ? (
            <Created order={order} actionStyle={actionStyle} />
          ) : (
            <Ready order={order} actionStyle={actionStyle} />
          )}
        </div>
      </QuorviModal>
      <QuorviModal
        isOpen={isWaiting}
        onClose={order.stopWaiting}
        title="Aún hay comensales eligiendo"
        maxWidth="sm:max-w-md"
        zIndex="z-500"
        overlayClassName="quorvi-public-catalog-modal"
        panelStyle={themeStyle}
      >
        <div className="flex flex-col gap-4">
          <p>
            Hay {waiting} {waiting === 1 ? "dispositivo unido" : "dispositivos unidos"} que todavía no{" "}
            {waiting === 1 ? "finalizó" : "finalizaron"}. Quorvi no enviará una orden incompleta: deben finalizar, salir
            de la ronda o vencer por inactividad.
          </p>
          <div className="grid grid-cols-2 gap-2">
            <QuorviSecondaryButton onClick={order.stopWaiting}>Seguir esperando</QuorviSecondaryButton>
            <QuorviPrimaryButton style={actionStyle} onClick={order.refresh}>
              Actualizar mesa
            </QuorviPrimaryButton>
          </div>
        </div>
      </QuorviModal>
    </>
  );
}

type StateProps = Pick<TableReadyDialogProps, "order" | "actionStyle">;

/**
 * An order without a number, or with an empty one, shows its orderId instead: { orderId: "order-1"
 * } reads "order-1". The way on is orderAgain, which starts a new round.
 */
function Created({ order, actionStyle }: StateProps) {
  return (
    <>
      <div role="status">
        <p className="font-semibold">Orden enviada a preparación</p>
        <p className="font-bold text-title tabular-nums">{order.created?.orderNumber || order.created?.orderId}</p>
        <p className="text-muted">Caja y cocina podrán verla al actualizar sus tableros.</p>
      </div>
      <QuorviPrimaryButton style={actionStyle} onClick={order.orderAgain}>
        Hacer otro pedido
      </QuorviPrimaryButton>
    </>
  );
}

/**
 * The create button can be pressed even when others are still choosing: order.create then opens
 * the waiting dialog and sends nothing. isEveryoneReady therefore decides only how the button
 * looks and whether the warning shows, while the hook decides whether an order goes out.
 */
function Ready({ order, actionStyle }: StateProps) {
  // A joinedCount of 0 means that the size of the table isn't known. It shows as a dash, "0 de —",
  // so that it doesn't read as a table where nobody is missing.
  const { busy, joinedCount, readyCount, isEveryoneReady, error } = order;
  // Any running action locks all four buttons, so a guest can't edit the choice or leave the round
  // while the order is being created.
  const isBusy = busy !== "";
  return (
    <>
      <p>
        Si todos terminaron, aprieta Crear orden. Basta con que una sola persona lo haga; se enviarán todas las
        elecciones finalizadas de la mesa.
      </p>
      <p role="status" className="font-semibold tabular-nums">
        {readyCount} de {joinedCount || "—"} comensales finalizaron
      </p>
      {!isEveryoneReady && (
        <p className="rounded-control bg-warn-ground px-3 py-2 text-small text-warn">
          Todavía falta confirmar que todos los comensales conectados terminaron. Pulsa Actualizar mesa antes de crear
          la orden.
        </p>
      )}
      {error && <OrderFault text={error} />}
      <div className="grid grid-cols-2 gap-2">
        <QuorviSecondaryButton icon={RefreshCw} disabled={isBusy} loading={busy === "refresh"} onClick={order.refresh}>
          Actualizar mesa
        </QuorviSecondaryButton>
        <QuorviButton
          isMain={isEveryoneReady}
          style={isEveryoneReady && !isBusy ? actionStyle : undefined}
          disabled={isBusy}
          loading={busy === "create"}
          onClick={order.create}
        >
          {busy === "create" ? "Creando…" : "Crear orden"}
        </QuorviButton>
        <QuorviSecondaryButton disabled={isBusy} onClick={order.edit}>
          Editar mi elección
        </QuorviSecondaryButton>
        <QuorviSecondaryButton className="text-warn" disabled={isBusy} onClick={order.leave}>
          Salir de la ronda
        </QuorviSecondaryButton>
      </div>
    </>
  );
}
