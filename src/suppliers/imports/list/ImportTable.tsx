/*
 * Draws imports as a table, with one row for each record in the order given. The column titles and
 * the cells are tied together by position: a row starts with the name and the status, then come
 * its figures, and a last column without a title holds the button for deleting. The name opens the
 * import in the editor through the panel, and the other button hands the record to deleteImport,
 * which asks before it removes anything.
 */
import { Trash2 } from "lucide-react";
import { formatPesos } from "../../../core/rules/money";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import type { ImportPanel } from "../editor/importPanel";
import { openImportEditor } from "../editor/openEditor";
import { formatDollars } from "../importFormats";
import { type ImportRecord, importStatusLabels } from "../importRecord";
import { deleteImport } from "./deleteImport";

/**
 * The order must match the cells of ImportRow: the name, the status and then its `figures`. The
 * texts also serve as React keys for titles and figure cells, so they must differ from each other.
 * The empty cell after them makes the eighth column.
 */
const HEADINGS = ["Importación", "Estado", "USD", "Inversión", "Venta esperada", "Ganancia", "Peso/CBM"];

interface ImportTableProps {
  panel: ImportPanel;
  imports: readonly ImportRecord[];
}

export function ImportTable({ panel, imports }: ImportTableProps) {
  // Titles at places 0 and 1 stand on the left above text, and those from 2 on stand on the right
  // above the numbers.
  return (
    <div className="overflow-hidden rounded-card border border-line bg-surface">
      <table className="w-full">
        <thead className="text-caption text-muted">
          <tr className="border-line border-b">
            {HEADINGS.map((heading, place) => (
              <th
                key={heading}
                scope="col"
                className={`px-3 py-2 font-medium ${place < 2 ? "text-left" : "text-right"}`}
              >
                {heading}
              </th>
            ))}
            <td />
          </tr>
        </thead>
        <tbody>
          {imports.map((importRecord) => (
            <ImportRow key={importRecord.id} panel={panel} importRecord={importRecord} />
          ))}
        </tbody>
      </table>
    </div>
  );
}

/**
 * The name is a row header, so that screen readers can announce it with the figures. The button
 * for deleting shows only an icon, hence its label with the name of the import.
 */
function ImportRow({ panel, importRecord }: { panel: ImportPanel; importRecord: ImportRecord }) {
  const { name, code, status, totals } = importRecord;
  // Figure 0 belongs to `HEADINGS[2]`, "USD", and figure 4 to `HEADINGS[6]`, "Peso/CBM". A figure
  // added or moved here needs the same change in HEADINGS. The weight is rounded to whole kilos,
  // so 12.6 becomes "13 kg", while the volume is shown as it is.
  const figures = [
    formatDollars(totals.totalUsd),
    formatPesos(totals.totalInvestmentCop),
    formatPesos(totals.totalExpectedSalesCop),
    formatPesos(totals.totalExpectedProfitCop),
    `${Math.round(totals.totalWeightKg)} kg - ${totals.totalCbm} CBM`,
  ];
  return (
    <tr className="border-line border-b last:border-b-0 hover:bg-surface-2">
      <th scope="row" className="min-w-48 px-3 py-1 text-left font-normal">
        <button
          type="button"
          onClick={() => openImportEditor(panel, importRecord)}
          className="min-h-11 text-left hover:underline"
        >
          <span className="block font-semibold">{name}</span>
          <span className="block text-muted text-small">{code}</span>
        </button>
      </th>
      <td className="px-3">
        <QuorviStatusBadge state={status} label={importStatusLabels[status]} />
      </td>
      {figures.map((figure, place) => (
        <td key={HEADINGS[place + 2]} className="whitespace-nowrap px-3 text-right tabular-nums">
          {figure}
        </td>
      ))}
      <td className="pr-1">
        <button
          type="button"
          aria-label={`Eliminar ${name}`}
          onClick={() => deleteImport(panel, importRecord)}
          className="grid size-11 place-items-center rounded-control text-muted hover:text-bad"
        >
          <Trash2 size={18} aria-hidden />
        </button>
      </td>
    </tr>
  );
}
