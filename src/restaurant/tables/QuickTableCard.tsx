/*
 * Offers a card that starts the creation of a table and lists under its button what still stands
 * in the way. Both the wording and the notes are worked out from the hub's state at each render,
 * and nothing is kept here.
 */
import { Plus } from "lucide-react";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import type { RestaurantTaskProps } from "../settings/hub/restaurantHub";
import { canCreateTables } from "./canCreateTables";

/** A new table without a way through the tasks, and what is missing for one. */
export function QuickTableCard({ hub }: RestaurantTaskProps) {
  const { capabilities, catalogId, server, tables } = hub;
  // An empty list counts only once it is loaded; while loading or after an error, the general
  // wording stays.
  const isFirst = tables.status === "ready" && tables.tables.length === 0;
  // Conditions that are met leave a falsy entry, which the filter removes. The note on the server
  // waits for a catalogue and for the end of the check, so it never stands beside the first note.
  // Without a catalogue and without table service, two notes remain.
  const missing = [
    !catalogId && "Primero publica el menú digital. Desde allí Quorvi obtiene el enlace seguro del QR.",
    catalogId &&
      !server.isChecking &&
      !server.transactionalOrdering &&
      "Los QR seguirán protegidos hasta que Quorvi verifique el servicio de pedidos.",
    !capabilities.tableService && "Activa Servicio a mesa desde Modelo y modalidades.",
  ].filter(Boolean);
  return (
    <section className="flex flex-wrap items-center gap-3 rounded-card border border-line bg-surface p-4">
      <div className="min-w-0 grow basis-60">
        <p className="text-muted text-small">Acceso rápido</p>
        <h4 className="font-semibold">{isFirst ? "Crea tu primera mesa" : "Agregar una nueva mesa"}</h4>
        <p className="mt-1 text-muted text-small">
          El código QR queda listo al terminar y esta acción se guarda inmediatamente.
        </p>
      </div>
      <QuorviPrimaryButton
        icon={Plus}
        disabled={!capabilities.tableService || !canCreateTables(hub)}
        onClick={hub.createTable}
      >
        {isFirst ? "Crear primera mesa" : "Nueva mesa"}
      </QuorviPrimaryButton>
      {missing.map((note) => (
        <p key={String(note)} className="basis-full text-small text-warn">
          {note}
        </p>
      ))}
    </section>
  );
}
