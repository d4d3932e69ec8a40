/*
 * Asks the cloud for what a restaurant collected over a chosen number of days and lets the user
 * save the answer as JSON or CSV. The answer is kept in state, and both the totals and the
 * download buttons read that one object. A file therefore holds what was last prepared, even if
 * another period has been selected since, and a failed request leaves the earlier answer in place.
 */
import { FileJson, FileSpreadsheet, RefreshCw } from "lucide-react";
import { useState } from "react";
import { describeFailure } from "../../core/backend/refusals";
import { type Fields, isRecord, toFields } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import { toIsoDateText } from "../../ui/controls/calendarDates";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import type { ShowNotification } from "../../ui/feedback/notification";
import { downloadTextFile } from "./downloadTextFile";
import { buildRestaurantAccountingCsv, type RestaurantAccountingExport } from "./restaurantAccountingCsv";

interface AccountingExportProps {
  /** True for restaurants. */
  enabled: boolean;
  /**
   * Client and method may both be absent; a click on the button then does nothing.
   */
  client?: { restaurantAccountingExport?: (request: object) => Promise<unknown> };
  /** Which store's collections are asked for, and by whom. */
  callableContext?: { ownerUid?: string; storeId?: string; profileId?: string };
  showNotification: ShowNotification;
}

/**
 * The values stay numbers, so the selected one goes into the request as it is: 90 is shown as "90
 * días" and sent as `periodDays: 90`.
 */
const PERIODS = [30, 90, 365].map((days) => ({ value: days, label: `${days} días` }));

/** Downloads what a restaurant has collected, as a file for its accountant. */
export function RestaurantAccountingExportPanel({ enabled, ...props }: AccountingExportProps) {
  // The state lives in the inner component, so switching `enabled` off unmounts it and drops a
  // prepared answer.
  return enabled ? <AccountingExport {...props} /> : null;
}

function AccountingExport({ client, callableContext = {}, showNotification }: Omit<AccountingExportProps, "enabled">) {
  const [periodDays, setPeriodDays] = useState(30);
  // While this is null there are no totals and no downloads, and the button offers to prepare
  // rather than to update.
  const [prepared, setPrepared] = useState<RestaurantAccountingExport | null>(null);
  const [isPreparing, setIsPreparing] = useState(false);

  const prepare = async () => {
    if (!client?.restaurantAccountingExport) return;
    setIsPreparing(true);
    try {
      // The period is spread in last, so it wins over a field of the same name in the context.
      const answer = await client.restaurantAccountingExport({ ...callableContext, periodDays });
      const { export: given } = toFields(answer);
      // The answer's type is unknown, so it's looked at before it's kept. Anything but a record
      // under `export` sets the state to null, which hides the totals and the downloads.
      setPrepared(isRecord(given) ? given : null);
      showNotification("Preconciliación del restaurante preparada.", "success");
    } catch (error) {
      showNotification(describeFailure(error, "No fue posible preparar la exportación contable."), "error");
    } finally {
      // Runs after a failure too; otherwise the button would go on loading and the user couldn't
      // try again.
      setIsPreparing(false);
    }
  };

  return (
    <section
      data-quorvi-restaurant-accounting-export="true"
      className="flex flex-col gap-4 rounded-card border border-line bg-surface p-4"
    >
      <div>
        <p className="font-medium text-muted text-small">Quorvi Restaurantes</p>
        <h2 className="font-semibold">API y preconciliación contable</h2>
        <p className="text-muted text-small">
          Exportación manual de los cobros de pedidos ya registrados; no duplica el libro de Finanzas.
        </p>
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <QuorviSegmentedControl
          aria-label="Período de la exportación"
          value={periodDays}
          onChange={setPeriodDays}
          options={PERIODS}
        />
        <QuorviPrimaryButton icon={RefreshCw} loading={isPreparing} onClick={prepare}>
          {isPreparing ? "Preparando…" : prepared ? "Actualizar" : "Preparar exportación"}
        </QuorviPrimaryButton>
        {prepared && <DownloadButtons prepared={prepared} showNotification={showNotification} />}
      </div>
      {prepared && <ExportTotals prepared={prepared} />}
      <p className="text-muted text-small">
        Contrato <code>restaurant-accounting-export-v1</code>. No calcula impuestos, no reemplaza libros oficiales y no
        envía información a DIAN, Siigo, Alegra ni otro tercero. Entrégale los archivos a tu contador.
      </p>
    </section>
  );
}

interface PreparedProps {
  prepared: RestaurantAccountingExport;
}

function DownloadButtons({
  prepared,
  showNotification,
}: PreparedProps & Pick<AccountingExportProps, "showNotification">) {
  const save = async (type: "json" | "csv", content: string, mimeType: string) => {
    // The name carries the date of saving, not that of preparing, so an answer kept open overnight
    // is filed under the new day.
    const name = `quorvi-restaurante-contabilidad-${toIsoDateText(new Date())}.${type}`;
    try {
      // Awaited within the `try`: without that, a rejection would escape the `catch` and the user
      // wouldn't hear of it.
      await downloadTextFile(name, content, mimeType);
    } catch (error) {
      console.warn("The accountant's file could not be saved:", error);
      showNotification("No se pudo guardar el archivo.", "error");
    }
  };
  // The JSON is the whole answer as it was received, while the CSV has only the columns its
  // builder writes.
  const saveJson = () => save("json", JSON.stringify(prepared, null, 2), "application/json");
  const saveCsv = () => save("csv", buildRestaurantAccountingCsv(prepared), "text/csv;charset=utf-8");
  return (
    <>
      <QuorviSecondaryButton icon={FileJson} onClick={saveJson}>
        JSON
      </QuorviSecondaryButton>
      <QuorviSecondaryButton icon={FileSpreadsheet} onClick={saveCsv}>
        CSV
      </QuorviSecondaryButton>
    </>
  );
}

function ExportTotals({ prepared }: PreparedProps) {
  // Only the outer record was checked when the answer arrived, so its parts go through `toFields`
  // before anything is read from them. The sums are the cloud's own; nothing is added up here.
  const totals = toFields(prepared.totals);
  // Only a literal `true` counts as cut short. `{ truncated: false, includedCount: 2 }` gives the
  // sentence with 2 payments, and a record with neither field gives the one with 0.
  const { truncated, includedCount }: Fields = toFields(prepared.coverage);
  // The labels also serve as React keys, so no two tiles may have the same one.
  const tiles = [
    ["Cobros", String(totals.saleCount ?? 0)],
    ["Total cobrado", formatMoney(totals.total)],
    ["Reembolsos", formatMoney(totals.refundedAmount)],
    ["Neto conciliable", formatMoney(totals.netCollected)],
  ];
  return (
    <>
      <dl className="grid grid-cols-2 gap-2 lg:grid-cols-4">
        {tiles.map(([label, value]) => (
          <div key={label} className="rounded-control border border-line bg-surface-2 p-3">
            <dt className="text-muted text-small">{label}</dt>
            <dd className="font-semibold tabular-nums">{value}</dd>
          </div>
        ))}
      </dl>
      <p
        className={`rounded-control px-3 py-2 text-small ${truncated === true ? "bg-warn-ground text-warn" : "bg-good-ground text-good"}`}
      >
        {truncated === true
          ? "Cobertura parcial: se alcanzó el límite de 1.000 cobros."
          : `${includedCount ?? 0} cobros del restaurante incluidos sin datos personales.`}
      </p>
    </>
  );
}
