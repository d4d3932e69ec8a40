/*
 * Shows the copies this device kept of one store's deleted records, with buttons to reload the
 * list, bring a record back or drop its copy. The hook owns the state: the entries, the loading
 * flag and the id of the entry being worked on. RecoveryHistory spreads that whole result into
 * Entries, which only draws it. Restoring and removing both go back through the hook, which
 * reloads the list before it reports success, so nothing here edits the entries.
 */
import { formatDateAndTime } from "../../core/rules/dateTexts";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { RecoveryPanel } from "./RecoveryPanel";
import { getRecoveryTitle } from "./recoveryTexts";
import { type RecoveryHistoryServices, useRecoveryHistory } from "./useRecoveryHistory";

interface RecoveryHistoryProps extends RecoveryHistoryServices {
  storeId: string;
}

/** Lists records that another device deleted and that can be restored on this one. */
export function RecoveryHistory({ storeId, ...services }: RecoveryHistoryProps) {
  // The services object is new on each render, but the hook takes it apart and reloads only when
  // storeId or financesClosedAt changes.
  const history = useRecoveryHistory(storeId, services);
  return (
    <RecoveryPanel
      title="Historial local de eliminados"
      text="Registros que este dispositivo elimino al detectar que ya no existen en la nube. Recuperarlos aqui no modifica la nube."
      action={
        <QuorviSecondaryButton loading={history.isLoading} onClick={history.load}>
          Actualizar
        </QuorviSecondaryButton>
      }
    >
      <Entries {...history} />
    </RecoveryPanel>
  );
}

function Entries({ entries, isLoading, workingId, restore, remove }: ReturnType<typeof useRecoveryHistory>) {
  // The loading text only stands in for an empty list. During a reload the hook keeps the old
  // entries, so the rows stay visible.
  if (isLoading && !entries.length) return <p className="text-muted">Cargando historial local...</p>;
  // A load that fails ends here too, because the hook turns the error into an empty list.
  if (!entries.length) {
    return (
      <div className="rounded-control bg-surface-2 px-3 py-4 text-center">
        <p className="font-medium">Sin eliminaciones recuperables en este dispositivo.</p>
        <p className="text-muted text-small">
          Cuando otro equipo borre datos y este dispositivo sincronice, Quorvi guardara una copia local antes de
          podarlos.
        </p>
      </div>
    );
  }
  // workingId names a single entry, so the buttons of the other rows stay enabled during a change.
  return (
    <ul className="max-h-[60vh] divide-y divide-line overflow-y-auto">
      {entries.map((entry) => (
        <li key={entry.id} className="flex flex-wrap items-center justify-between gap-x-3 gap-y-2 py-3">
          <div className="wrap-break-word min-w-0 flex-1 basis-40">
            <p className="font-semibold">{getRecoveryTitle(entry)}</p>
            <p className="text-muted text-small">
              {`${entry.label || entry.collectionName} - ${formatDateAndTime(entry.deletedAtLocal, "Sin fecha")}`}
            </p>
          </div>
          <div className="flex gap-2">
            <QuorviSecondaryButton loading={workingId === entry.id} onClick={() => restore(entry)}>
              Recuperar local
            </QuorviSecondaryButton>
            <QuorviSecondaryButton disabled={workingId === entry.id} onClick={() => remove(entry)}>
              Quitar
            </QuorviSecondaryButton>
          </div>
        </li>
      ))}
    </ul>
  );
}
