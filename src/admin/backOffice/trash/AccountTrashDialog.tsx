/*
 * Draws the dialog in which staff look through deleted accounts and start a restore. It keeps no
 * state: the entries, the loading flag and the key of the running operation come in as props, and
 * clicks go back out through callbacks. The dialog takes the opening and closing for itself and
 * hands the rest to the list, which draws one card per entry. A card can start a restore only
 * while its backup has not expired and no operation runs.
 */
import { RefreshCw, RotateCcw } from "lucide-react";
import { createDateStyle } from "../../../core/rules/dateTexts";
import { toTimestampMs } from "../../../core/rules/timestamps";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { ScreenLoading } from "../../../ui/ScreenLoading";
import type { AccountTrash, AccountTrashEntry } from "./accountTrash";

/**
 * Extends the state of the trash, so that a caller can spread that state into the dialog and add
 * just the callbacks.
 */
interface AccountTrashDialogProps extends AccountTrash {
  onRefresh: () => void;
  onRestore: (entry: AccountTrashEntry) => void;
  onClose: () => void;
}

/** Lists the deleted accounts that can still be restored. */
export function AccountTrashDialog({ isOpen, onClose, ...list }: AccountTrashDialogProps) {
  return (
    <QuorviModal isOpen={isOpen} onClose={onClose} title="Papelera de cuentas" maxWidth="sm:max-w-3xl" mobileFull>
      <div className="flex flex-col gap-4">
        <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
          <p className="min-w-0 flex-1 basis-56 text-muted text-small">
            Los respaldos se eliminan definitivamente al cumplir 45 días.
          </p>
          <QuorviSecondaryButton icon={RefreshCw} loading={list.isLoading} onClick={list.onRefresh}>
            Actualizar
          </QuorviSecondaryButton>
        </div>
        <TrashList {...list} />
      </div>
    </QuorviModal>
  );
}

/**
 * The list gets what the dialog doesn't use up itself, so a field added to the state reaches it
 * without another change here.
 */
type TrashListProps = Omit<AccountTrashDialogProps, "isOpen" | "onClose">;

function TrashList({ entries, isLoading, operationKey, onRestore }: TrashListProps) {
  // The loading screen and the empty text show only while there are no entries. A refresh of a
  // filled list leaves its cards in place, and just the refresh button shows that it runs.
  if (!entries.length) {
    return isLoading ? <ScreenLoading label="Cargando respaldos..." /> : <EmptyPlace text="La papelera está vacía." />;
  }
  return (
    <>
      <ul className="flex flex-col gap-3">
        {entries.map((entry) => (
          <TrashCard key={entry.id} entry={entry} operationKey={operationKey} onRestore={onRestore} />
        ))}
      </ul>
      <p className="text-muted text-small">
        Un respaldo no guarda las cuentas de pago, las transportadoras conectadas ni los dispositivos autorizados: la
        tienda los conecta de nuevo.
      </p>
    </>
  );
}

interface TrashCardProps {
  entry: AccountTrashEntry;
  /**
   * Compared with the entry's id to pick the card that shows progress. Any other value that isn't
   * empty, such as the uid of an account being deleted, still disables the button of each card.
   */
  operationKey: string;
  onRestore: (entry: AccountTrashEntry) => void;
}

function TrashCard({ entry, operationKey, onRestore }: TrashCardProps) {
  // Orders and public orders are counted apart but shown as one sum: 2 orders and 1 public order
  // read as "3 pedidos". That line appears only when the backup is marked as having real usage.
  const { storeCount, recordCount, storageFileCount, usage } = entry;
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-3 rounded-card border border-line p-4">
      <div className="wrap-anywhere min-w-0 flex-1 basis-60">
        <h3 className="font-semibold">{entry.accountName || "Cuenta Quorvi"}</h3>
        <p className="text-muted">{entry.accountEmail || entry.ownerUid}</p>
        <p className="mt-2 text-small tabular-nums">
          {`${storeCount} tienda(s), ${recordCount} registros y ${storageFileCount} archivos`}
        </p>
        {usage.hasRealUsage && (
          <p className="text-small tabular-nums">
            {`Actividad respaldada: ${usage.sales} ventas y ${usage.orders + usage.publicOrders} pedidos`}
          </p>
        )}
        <p className={`text-small ${entry.expired ? "font-medium text-bad" : "text-muted"}`}>{describeEnd(entry)}</p>
      </div>
      <QuorviSecondaryButton
        icon={RotateCcw}
        loading={operationKey === entry.id}
        disabled={entry.expired || operationKey !== ""}
        onClick={() => onRestore(entry)}
        className="w-full sm:w-auto"
      >
        Restaurar
      </QuorviSecondaryButton>
    </li>
  );
}

const dayStyle = createDateStyle({ dateStyle: "short" });

function describeEnd({ expired, expiresAt }: AccountTrashEntry): string {
  // The flag wins over the date, so an expired entry never shows a day until which it is
  // available.
  if (expired) return "Retención vencida";
  // A date that can't be read gives undefined, which is told in words instead of being passed to
  // the formatter.
  const end = toTimestampMs(expiresAt);
  return `Disponible hasta ${end === undefined ? "fecha no disponible" : dayStyle.format(end)}`;
}
