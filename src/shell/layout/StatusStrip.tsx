import { useState } from "react";
import type { SyncStatus } from "../state/syncStatus";
import { SlimStrip, Strip, StripButton, StripRoom } from "./Strip";

interface StatusStripProps {
  /** The open page. */
  page: string;
  status: SyncStatus;
  /** What is being read, while a person has asked for all data anew. */
  refreshStep?: string | null;
  isOnline: boolean;
  isRestaurant: boolean;
  /** Opens what needs a person. Missing for a profile that may not decide about it. */
  onReview?: () => void;
  /** Opens everything that waits. */
  onOpenSyncCenter?: () => void;
}

/** A line above everything, while other devices may know more than is shown here. */
export function StatusStrip({ page, ...situation }: StatusStripProps) {
  const { pendingCount } = situation.status;
  return (
    <StripRoom
      page={page}
      rest={pendingCount ? `Sincronizando... · ${pendingCount} pendiente(s)` : "Todo sincronizado"}
    >
      {chooseStrip(situation)}
    </StripRoom>
  );
}

/** The most pressing reason wins. */
function chooseStrip({
  status,
  refreshStep = null,
  isOnline,
  isRestaurant,
  onReview,
  onOpenSyncCenter,
}: Omit<StatusStripProps, "page">) {
  const { pendingCount, syncIssueCount, stockNoteCount, isSlow } = status;
  if (refreshStep !== null) return <Strip tone="calm">Actualizando datos · {refreshStep || "preparando"}</Strip>;
  if (!isOnline) {
    return <OfflineStrip status={status} isRestaurant={isRestaurant} onOpenSyncCenter={onOpenSyncCenter} />;
  }
  if (syncIssueCount) {
    return (
      <Strip tone="bad" data-quorvi-sync-error>
        {syncIssueCount} dato(s) no se están sincronizando. Permanecen guardados localmente.
        {onReview && <StripButton onClick={onReview}>Revisar</StripButton>}
      </Strip>
    );
  }
  if (stockNoteCount) {
    return (
      <Strip tone="warn">
        {stockNoteCount} venta(s) por revisar.
        {onReview && <StripButton onClick={onReview}>Revisar</StripButton>}
      </Strip>
    );
  }
  return isSlow && pendingCount ? (
    <Strip tone="calm">Conexión lenta, sincronizando... · {pendingCount} pendiente(s)</Strip>
  ) : null;
}

const RESTAURANT_OFFLINE =
  ": puedes seguir armando pedidos y trabajando en Cocina; todo se envía al volver la red. Gestionar mesas, despachar domicilios y cobrar cuentas requiere conexión.";
const SHOP_OFFLINE =
  ": Quorvi usará los datos locales disponibles. Cotizaciones, guías, apertura y cierre de caja requieren internet.";

type OfflineStripProps = Pick<StatusStripProps, "status" | "isRestaurant" | "onOpenSyncCenter">;

/** Mounted anew each time the network goes, so that it always begins with its whole text. */
function OfflineStrip({ status: { pendingCount, reversals }, isRestaurant, onOpenSyncCenter }: OfflineStripProps) {
  const [isCollapsed, setIsCollapsed] = useState(false);
  if (isCollapsed && !pendingCount) {
    return (
      <SlimStrip tone="warn" onClick={() => setIsCollapsed(false)}>
        Sin conexion
      </SlimStrip>
    );
  }
  const explanation = isRestaurant ? RESTAURANT_OFFLINE : SHOP_OFFLINE;
  return (
    <Strip tone="warn">
      Sin conexion{pendingCount ? ` · ${pendingCount} pendiente(s)` : explanation}
      {onOpenSyncCenter && Math.max(pendingCount, reversals.active) > 0 && (
        <StripButton onClick={onOpenSyncCenter}>
          {reversals.manualReview ? `${reversals.manualReview} requiere revision` : "Ver centro"}
        </StripButton>
      )}
      {!pendingCount && <StripButton onClick={() => setIsCollapsed(true)}>Ocultar</StripButton>}
    </Strip>
  );
}
