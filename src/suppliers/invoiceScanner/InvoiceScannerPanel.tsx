import type { InvoiceScannerPanelProps } from "./scannerPanel";
import { getScannerRights } from "./scannerRights";

/** Leads one invoice at a time from its file to what it does to the store. */
export default function InvoiceScannerPanel({ actorProfile, restaurantMode }: InvoiceScannerPanelProps) {
  if (getScannerRights(actorProfile, restaurantMode).openScanner) return null;
  return (
    <section className="flex flex-col gap-1 rounded-card border border-line bg-surface p-4">
      <h2 className="font-semibold">Permiso del escaner requerido</h2>
      <p className="text-muted">
        Tu perfil no puede consultar ni escanear facturas. Solicita el permiso Escanear y revisar facturas al
        propietario o administrador.
      </p>
    </section>
  );
}
