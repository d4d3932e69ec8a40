/*
 * Draws the page of a connected account from the status it is handed, and starts the requests that
 * concern its whole stock. Requests go through the channel's run with a key, a call of the client
 * and a success text, and buttons compare busyKey with the same key to show that they are loading.
 * Pausing and disconnecting first open a dialog, and the request starts from that dialog's action.
 * The view keeps no copy of the status, so what it displays changes when new props arrive.
 * SourceOfTruth holds just its folded state, and WarehouseChoice takes its value from the
 * connection.
 */
import { Link, Pause, Play, RefreshCw, ScanSearch, TriangleAlert, Unplug } from "lucide-react";
import { useState } from "react";
import type { MercadoLibreConnectionStatus } from "../../core/backend/mercadoLibreRecords";
import { formatDateAndTime } from "../../core/rules/dateTexts";
import { FoldedBlock } from "../../store-settings/FoldedBlock";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { confirmationPhrases } from "./confirmationPhrases";
import { LinkedProducts } from "./LinkedProducts";
import type { MercadoLibreChannel } from "./useMercadoLibreChannel";

interface StatusViewProps {
  channel: MercadoLibreChannel;
  status: MercadoLibreConnectionStatus;
  /**
   * Called by the primary button. Switching to the listings is left to the parent, as this view
   * has no state for it.
   */
  onOpenListings: () => void;
}

/** Shows the state of a connected account, with the actions that affect its whole stock. */
export function StatusView({ channel, status, onOpenListings }: StatusViewProps) {
  // The place is spread into the requests below, so they all name the same account and store. A
  // key passed to run has to match the one its button compares with busyKey, or the button won't
  // show that it is loading.
  const { client, place, run, busyKey, canChange, setConfirmDialog } = channel;
  const { connection, publications, issues } = status;
  const { sellerNickname, lastSyncAt, syncPaused } = connection;

  // Pausing and resuming share the key "pause" because one button serves both. Only pausing sends
  // the confirmation phrase; resuming sends an empty one.
  const setPaused = (paused: boolean) =>
    run(
      "pause",
      () => client.setSyncPaused({ ...place, paused, confirmation: paused ? confirmationPhrases.pause : "" }),
      paused ? "Sincronizacion de stock pausada." : "Sincronizacion de stock reanudada.",
    );
  // Sends nothing by itself. It hands the dialog to the channel, and setPaused(true) runs when the
  // dialog calls its action. Resuming skips this step and calls setPaused(false) straight from the
  // button.
  const askToPause = () =>
    setConfirmDialog({
      title: "Pausar stock de Mercado Libre",
      msg: "Quorvi dejara de enviar cambios de stock hasta que reanudes la conexion. No cambiara publicaciones ni precios.",
      action: () => setPaused(true),
    });
  const askToDisconnect = () =>
    setConfirmDialog({
      title: "Desconectar Mercado Libre",
      msg: "Quorvi eliminara las credenciales y detendra la sincronizacion de stock. Las publicaciones seguiran en Mercado Libre.",
      // Uses the same route as pausing, but with its own key, "disconnect", which the last button
      // of the page checks. The phrase goes along with the request because the cloud refuses to
      // disconnect without it.
      action: () =>
        run(
          "disconnect",
          () => client.disconnect({ ...place, confirmation: confirmationPhrases.disconnect }),
          "Cuenta desconectada.",
        ),
    });

  // Checking the stock needs just an empty busyKey, so it stays available when canChange is false,
  // while the other buttons here depend on canChange. The issues and the linked products are left
  // out entirely when their lists are empty, so no heading stands over nothing.
  return (
    <>
      <header className="flex flex-wrap items-center justify-between gap-2">
        <div>
          <h3 className="font-semibold text-title">{sellerNickname || "Mercado Libre conectado"}</h3>
          <p className="text-muted text-small">{describeLastSync(lastSyncAt)}</p>
        </div>
        <QuorviStatusBadge tone={syncPaused ? "warning" : "success"}>
          {syncPaused ? "Stock pausado" : "Stock activo"}
        </QuorviStatusBadge>
      </header>
      <SourceOfTruth isNew={publications.length === 0} />
      {connection.requiresWarehouseSelection && <WarehouseChoice channel={channel} connection={connection} />}
      <div className="grid gap-2 sm:grid-cols-2">
        <QuorviPrimaryButton icon={Link} disabled={!canChange} onClick={onOpenListings}>
          Ver y vincular publicaciones
        </QuorviPrimaryButton>
        <QuorviSecondaryButton
          icon={RefreshCw}
          disabled={!canChange}
          loading={busyKey === "sync-all"}
          onClick={() => run("sync-all", () => client.syncAll({ ...place }), "Sincronizacion global iniciada.")}
        >
          Igualar todo el stock
        </QuorviSecondaryButton>
        <QuorviSecondaryButton
          icon={ScanSearch}
          disabled={busyKey !== ""}
          loading={busyKey === "refresh-all"}
          onClick={() =>
            run("refresh-all", () => client.refreshAllStatus({ ...place }), "Estado de stock actualizado.")
          }
        >
          Comprobar stock
        </QuorviSecondaryButton>
        <QuorviSecondaryButton
          icon={syncPaused ? Play : Pause}
          disabled={!canChange}
          loading={busyKey === "pause"}
          onClick={() => (syncPaused ? setPaused(false) : askToPause())}
        >
          {syncPaused ? "Reanudar stock" : "Pausar stock"}
        </QuorviSecondaryButton>
      </div>
      {issues.length > 0 && (
        <section aria-label="Incidencias de sincronizacion" className="flex flex-col gap-2">
          <h4 className="font-semibold">Incidencias de sincronizacion</h4>
          <ul className="flex flex-col gap-2">
            {issues.map(({ id, message }) => (
              <li key={id} className="flex gap-2 rounded-control bg-warn-ground p-3 text-warn">
                <TriangleAlert size={18} aria-hidden className="shrink-0" />
                {message}
              </li>
            ))}
          </ul>
        </section>
      )}
      {publications.length > 0 && <LinkedProducts channel={channel} publications={publications} />}
      <QuorviSecondaryButton
        icon={Unplug}
        disabled={!canChange}
        loading={busyKey === "disconnect"}
        onClick={askToDisconnect}
        className="self-start enabled:text-bad"
      >
        Desconectar cuenta
      </QuorviSecondaryButton>
    </>
  );
}

function describeLastSync(lastSyncAt: string): string {
  // An empty result from the formatter counts as never synchronised, so the sentence can't end in
  // a missing date.
  const moment = formatDateAndTime(lastSyncAt);
  return moment ? `Actualizado ${moment}` : "Aun no sincroniza";
}

/**
 * Explains that the stock in Quorvi counts. The text is folded for people who have linked products, because they know
 * it already and look for their stock above.
 */
function SourceOfTruth({ isNew }: { isNew: boolean }) {
  // The initial value is read on the first render only. If the first product is linked while this
  // block stays mounted, isNew turns false but the text remains as the person left it.
  const [isOpen, setOpen] = useState(isNew);
  return (
    <FoldedBlock title="Quorvi es la fuente de verdad del inventario" isOpen={isOpen} onToggle={() => setOpen(!isOpen)}>
      <p>
        Crea y edita publicaciones, fotos y precios en Mercado Libre. Quorvi solo vincula productos, descuenta ventas y
        mantiene el stock de Mercado Libre igual al stock interno.
      </p>
      <p>
        Cada venta aprobada y vinculada entra automaticamente a Pedidos y Finanzas, descuenta el producto, variable o
        componentes correctos y registra el valor final libre confirmado por Mercado Libre.
      </p>
      <p>
        Si envias unidades a Full, Quorvi conserva el total como referencia, respeta el stock que custodia Mercado Libre
        y ajusta solamente el stock local editable.
      </p>
    </FoldedBlock>
  );
}

interface WarehouseChoiceProps {
  channel: MercadoLibreChannel;
  connection: MercadoLibreConnectionStatus["connection"];
}

function WarehouseChoice({ channel, connection }: WarehouseChoiceProps) {
  const { client, place, run, canChange } = channel;
  // The default covers a connection without the field. The options then hold just the placeholder,
  // instead of the spread below failing on undefined.
  const { managedWarehouse, stockWarehouses = [] } = connection;
  // Without a managed warehouse this is "", which is also the value of the placeholder option, so
  // the select shows "Seleccionar deposito".
  const chosenId = managedWarehouse?.storeId ?? "";
  const choose = (storeId: string) => {
    // Neither the placeholder nor the current warehouse leads to a request. With "w1" chosen,
    // picking "" or "w1" returns here, and picking "w2" goes on.
    if (!storeId || storeId === chosenId) return;
    // The choice isn't stored locally: the select keeps showing chosenId until a connection with
    // another managedWarehouse comes in. The promise is dropped on purpose, since onChange has no
    // use for its result.
    void run("warehouse", () => client.setManagedWarehouse({ ...place, storeId }), "Deposito actualizado.");
  };
  return (
    <LabelledField label="Deposito administrado por Quorvi">
      <QuorviSelect
        ariaLabel="Deposito administrado por Quorvi"
        modalTitle="Deposito administrado por Quorvi"
        value={chosenId}
        disabled={!canChange}
        options={[
          { value: "", label: "Seleccionar deposito" },
          ...stockWarehouses.map(({ storeId, description }) => ({ value: storeId, label: description || storeId })),
        ]}
        onChange={choose}
      />
    </LabelledField>
  );
}
