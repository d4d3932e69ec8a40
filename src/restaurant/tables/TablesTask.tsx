/*
 * Lists the tables with their codes and lets the user create, edit, switch on or off, and give a
 * table a new code. The task itself remembers only which table has a dialog open; the data and the
 * actions come from the hub. Without table service, a pointer to the operating model takes the
 * place of everything else. Rows report a click upwards, and the task then mounts the matching
 * dialog.
 */
import { Plus, QrCode, RefreshCw } from "lucide-react";
import { useState } from "react";
import { createDateStyle } from "../../core/rules/dateTexts";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { RestaurantTaskProps } from "../settings/hub/restaurantHub";
import { canCreateTables } from "./canCreateTables";
import { EditTableDialog } from "./EditTableDialog";
import { MissingTables } from "./MissingTables";
import type { AdministeredTable } from "./tableRecord";

/** A restaurant's tables, each with its printed code. Whatever is done here counts at once. */
export function TablesTask({ hub }: RestaurantTaskProps) {
  const { capabilities, catalogId, tables: list, tableActions } = hub;
  // The table whose code is about to be replaced. Setting it opens the confirmation, and undefined
  // removes it.
  const [replaced, setReplaced] = useState<AdministeredTable>();
  // The table being edited. The dialog is mounted anew for each opening, so changes abandoned
  // earlier don't come back.
  const [edited, setEdited] = useState<AdministeredTable>();
  // This return must stay below the useState calls, because React needs the same hooks in the same
  // order at every render.
  if (!capabilities.tableService) return <NoTableService onOpenModel={() => hub.openTask("model")} />;
  return (
    <SettingsBlock title="Mesas y códigos QR" text="Cada QR conserva la mesa sin exponer datos internos.">
      <div className="flex flex-wrap gap-2 max-sm:*:grow">
        <QuorviSecondaryButton
          icon={RefreshCw}
          aria-label="Actualizar mesas y códigos QR"
          loading={list.status === "loading"}
          disabled={tableActions.switchedId !== ""}
          onClick={() => list.load()}
        >
          Actualizar
        </QuorviSecondaryButton>
        <QuorviPrimaryButton icon={Plus} disabled={!canCreateTables(hub)} onClick={hub.createTable}>
          Nueva mesa
        </QuorviPrimaryButton>
      </div>
      {!catalogId && (
        <p className="rounded-control bg-warn-ground p-3 text-small text-warn">
          Publica el menú digital antes de crear los QR de mesa.
        </p>
      )}
      {list.tables.length === 0 && list.status !== "ready" && <MissingTables list={list} />}
      {list.tables.length === 0 && list.status === "ready" && (
        <EmptyPlace
          title="Aún no hay mesas configuradas."
          text="Crea la primera y Quorvi generará su QR en el mismo paso."
          action={canCreateTables(hub) && { label: "Crear primera mesa", icon: Plus, open: hub.createTable }}
        />
      )}
      <ul className="divide-y divide-line">
        {list.tables.map((table) => (
          <TableRow
            key={table.id}
            hub={hub}
            table={table}
            onEdit={() => setEdited(table)}
            onReplace={() => setReplaced(table)}
          />
        ))}
      </ul>
      {edited && <EditTableDialog hub={hub} table={edited} onClose={() => setEdited(undefined)} />}
      {replaced && <ReplaceAccessDialog hub={hub} table={replaced} onClose={() => setReplaced(undefined)} />}
    </SettingsBlock>
  );
}

/**
 * Stands in for the whole task while table service is off. It can't switch the service on itself,
 * but only leads to the task where that is done.
 */
function NoTableService({ onOpenModel }: { onOpenModel: () => void }) {
  return (
    <section className="flex flex-col items-start gap-3 rounded-card bg-warn-ground p-4">
      <div>
        <h4 className="font-semibold text-warn">Servicio a mesa está desactivado.</h4>
        <p className="mt-1 text-small">
          Actívalo en Modelo y modalidades para crear mesas, códigos QR y pedidos autónomos.
        </p>
      </div>
      <QuorviSecondaryButton onClick={onOpenModel}>Abrir modelo operativo</QuorviSecondaryButton>
    </section>
  );
}

/**
 * Made once when the module loads and shared by all rows.
 */
const dateStyle = createDateStyle({ day: "numeric", month: "short", year: "numeric" });

/**
 * Text that can't be parsed as a date gives an empty string. The check comes first because
 * Date.parse returns NaN for such text, and NaN isn't a time that can be formatted.
 */
const formatTableAccessDate = (time: string): string =>
  Number.isNaN(Date.parse(time)) ? "" : dateStyle.format(Date.parse(time));

/**
 * The row holds no state of its own: opening a dialog is left to the task, so that the dialogs are
 * mounted once, outside the list.
 */
interface TableRowProps extends RestaurantTaskProps {
  table: AdministeredTable;
  onEdit: () => void;
  onReplace: () => void;
}

function TableRow({ hub, table, onEdit, onReplace }: TableRowProps) {
  const { id, label, tableCode, hasOpenSession, accessExpiresAt, active } = table;
  // One id serves the whole list. While it is not empty, the switches of all rows are disabled,
  // and the row with that id says that it is being updated; so one table is switched at a time.
  const { switchedId, setActive } = hub.tableActions;
  // Parts that don't apply are falsy and are filtered out before joining. A table with code M4, an
  // open session and no expiry reads "Código M4 · Pedido abierto".
  const notes = [
    `Código ${tableCode}`,
    hasOpenSession && "Pedido abierto",
    accessExpiresAt && `QR vigente hasta ${formatTableAccessDate(accessExpiresAt)}`,
  ];
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-2 py-3">
      <div className="min-w-0 grow basis-48">
        <h4 className="font-semibold">{label}</h4>
        <p className="text-muted text-small tabular-nums">{notes.filter(Boolean).join(" · ")}</p>
      </div>
      <QuorviSwitch
        label={
          <>
            {switchedId === id ? "Actualizando mesa…" : "Mesa activa"}
            <span className="sr-only">: {label}</span>
          </>
        }
        checked={active}
        disabled={switchedId !== ""}
        onChange={({ target }) => void setActive(table, target.checked)}
        className="max-sm:grow"
      />
      <div className="flex flex-wrap gap-2 *:whitespace-nowrap max-sm:w-full max-sm:*:grow max-sm:*:px-2">
        <QuorviSecondaryButton icon={QrCode} aria-label={`Ver QR de ${label}`} onClick={() => hub.showTableCode(table)}>
          Ver QR
        </QuorviSecondaryButton>
        <QuorviSecondaryButton aria-label={`Editar ${label}`} onClick={onEdit}>
          Editar
        </QuorviSecondaryButton>
        <QuorviSecondaryButton aria-label={`Reemplazar QR de ${label}`} onClick={onReplace}>
          Reemplazar QR
        </QuorviSecondaryButton>
      </div>
    </li>
  );
}

interface ReplaceAccessDialogProps extends RestaurantTaskProps {
  table: AdministeredTable;
  onClose: () => void;
}

/**
 * Asks before a table's code is replaced, since the printed one stops working. On success it gives
 * way to the view of the new code; without a result it stays open for another attempt.
 */
function ReplaceAccessDialog({ hub, table, onClose }: ReplaceAccessDialogProps) {
  const [isRunning, setRunning] = useState(false);
  const replace = async () => {
    // While this is set, the modal gets no onClose and the button that keeps the code is disabled,
    // so the dialog can't be dismissed before the outcome is known.
    setRunning(true);
    const renewed = await hub.tableActions.replaceAccess(table);
    // Reset before the result is looked at, so that the buttons work again after a failure too.
    setRunning(false);
    if (!renewed) return;
    onClose();
    // Shows the table that the action returned, not the one from the props, which still describes
    // the state before the replacement.
    hub.showTableCode(renewed);
  };
  return (
    <QuorviModal
      isOpen
      onClose={isRunning ? undefined : onClose}
      title="Reemplazar QR de mesa"
      maxWidth="sm:max-w-md"
      backLayerId="restaurant:management:rotate-table-qr"
      backLayerPriority={950}
      bodyClassName="flex flex-col gap-4"
    >
      <p>
        El QR impreso de <strong>{table.label}</strong> dejará de funcionar inmediatamente. Reemplázalo solo si se
        perdió, fue copiado sin autorización o necesitas reimprimirlo.
      </p>
      <ModalActions>
        <QuorviSecondaryButton disabled={isRunning} onClick={onClose}>
          Conservar QR actual
        </QuorviSecondaryButton>
        <QuorviPrimaryButton loading={isRunning} onClick={replace}>
          Invalidar y generar otro
        </QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}
