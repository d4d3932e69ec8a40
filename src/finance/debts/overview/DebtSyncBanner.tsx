/*
 * Tells where the debts are kept, choosing icon and text by whether there is a sync status, and
 * adds a badge with its state when there is one. A null status means this device only.
 */
import { Cloud, Smartphone } from "lucide-react";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import type { StatusTone } from "../../../ui/controls/statusTones";
import type { DebtSyncStatus } from "../debtPanel";

/** Says whether the debts are kept in the cloud too, or on this device only. */
export function DebtSyncBanner({ sync }: { sync: DebtSyncStatus | null }) {
  const Icon = sync ? Cloud : Smartphone;
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1 rounded-card border border-line bg-surface px-3 py-2 text-small">
      <Icon size={16} aria-hidden className="shrink-0 text-muted" />
      <p className="min-w-0 flex-[1_1_12rem] text-muted">
        {sync
          ? "Deudas y cobros sincronizados para esta tienda."
          : "Deudas y cobros se guardan solo en este dispositivo. Si borras Quorvi puedes perderlos; usa las copias locales para conservar una copia de respaldo."}
      </p>
      {sync && <QuorviStatusBadge {...describeSync(sync)} />}
    </div>
  );
}

function describeSync({ loading, error, lastAt }: DebtSyncStatus): { label: string; tone?: StatusTone } {
  // The order matters: a retry that is running hides the earlier error, and an error outranks the
  // time of an older sync. Without any of the three, the badge says it is ready to sync.
  if (loading) return { label: "Sincronizando..." };
  if (error) return { label: "Pendiente de reintento", tone: "warning" };
  return lastAt ? { label: "Nube activa", tone: "success" } : { label: "Listo para sincronizar" };
}
