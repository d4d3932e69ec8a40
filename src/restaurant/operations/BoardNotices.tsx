/*
 * Shows the warnings that apply to the list of orders, or nothing if none does. The offline notice
 * and the one about unconfirmed data exclude each other, while the other two are independent, so
 * up to three can appear together.
 */
import type { OperationsBoardProps } from "./boardProps";

type BoardNoticesProps = Pick<
  OperationsBoardProps,
  "isOnline" | "cacheState" | "activeQueueCoverage" | "serviceRequestsTruncated"
>;

/** Says how far the shown orders can be relied on. */
export function BoardNotices(props: BoardNoticesProps) {
  // A missing `isOnline` counts as online, so the offline notice needs an explicit false.
  const { isOnline = true, cacheState, activeQueueCoverage, serviceRequestsTruncated } = props;
  // Screen readers announce a "status" when they are idle, while an "alert" interrupts; the latter
  // is kept for lists that lack entries.
  return (
    <>
      {!isOnline && (
        <p role="status" className={NOTICE}>
          Sin conexión. Verás la última información disponible; evita repetir acciones y actualiza cuando vuelva
          internet para confirmar los cambios pendientes.
        </p>
      )}
      {isOnline && cacheState && (
        <p role="status" className={NOTICE}>
          Hay información pendiente de confirmar. Pulsa Actualizar pedidos cuando la conexión sea estable.
        </p>
      )}
      {activeQueueCoverage?.partial && (
        <p role="alert" className={NOTICE}>
          La lista aún no está completa. Se muestran pedidos antiguos y recientes para no ocultar nuevas entradas; usa
          Cargar más pedidos para continuar.
        </p>
      )}
      {serviceRequestsTruncated && (
        <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
          Hay más de 50 solicitudes abiertas. Atiende las visibles y actualiza para continuar.
        </p>
      )}
    </>
  );
}

export const NOTICE = "rounded-control bg-warn-ground px-3 py-2 text-warn";
