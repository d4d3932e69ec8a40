/*
 * Draws imports as a grid of cards, in one column on the smallest screens and in two from the `sm`
 * breakpoint on. ImportList hands over rows that are already filtered and sorted, and their order
 * is kept. ImportCards ties each record to the panel, so a single card needs only the record and a
 * callback. The figures come from the record's totals and are merely rounded and formatted here.
 * The props match those of ImportTable, because ImportList puts either one in the same place.
 */
import { formatPesos } from "../../../core/rules/money";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import type { ImportPanel } from "../editor/importPanel";
import { openImportEditor } from "../editor/openEditor";
import { ImportFigureTile } from "../ImportFigureTile";
import { formatDollars } from "../importFormats";
import { type ImportRecord, importStatusLabels } from "../importRecord";

interface ImportRowsProps {
  panel: ImportPanel;
  imports: readonly ImportRecord[];
}

/** Lists the imports as cards, for screens without room for a table. A tap anywhere on a card opens its import. */
export function ImportCards({ panel, imports }: ImportRowsProps) {
  return (
    <ul className="grid gap-3 sm:grid-cols-2">
      {imports.map((importRecord) => (
        <li key={importRecord.id}>
          <ImportCard importRecord={importRecord} onOpen={() => openImportEditor(panel, importRecord)} />
        </li>
      ))}
    </ul>
  );
}

function ImportCard({ importRecord, onOpen }: { importRecord: ImportRecord; onOpen: () => void }) {
  const { name, code, status, totals } = importRecord;
  // One item with a low margin is enough for the red badge, even when the import as a whole earns
  // money. With `lowMarginCount` 1 and a total profit of 500.000 pesos, the card says "Riesgo"
  // while its profit tile still has the "good" tone.
  const hasRisk = totals.lowMarginCount > 0;
  // The name's button spreads its `after` layer over the nearest positioned ancestor. That is the
  // article, so `relative` must stay on it and no element between the two may be positioned, or
  // the area to tap shrinks.
  return (
    <article className="relative flex flex-col gap-3 rounded-card border border-line bg-surface p-3 hover:border-ink">
      <div>
        <p className="text-muted text-small">{code}</p>
        <button type="button" onClick={onOpen} className="text-left font-semibold after:absolute after:inset-0">
          {name}
        </button>
      </div>
      <div className="flex flex-wrap gap-1.5">
        <QuorviStatusBadge state={status} label={importStatusLabels[status]} />
        {/* Without a sale price nobody can tell yet whether the import pays off. */}
        {totals.totalExpectedSalesCop > 0 && (
          <QuorviStatusBadge tone={hasRisk ? "danger" : "success"} label={hasRisk ? "Riesgo" : "Rentable"} />
        )}
      </div>
      <dl className="grid grid-cols-2 gap-2">
        <ImportFigureTile label="USD" value={formatDollars(totals.totalUsd)} />
        <ImportFigureTile label="Inversión" value={formatPesos(totals.totalInvestmentCop)} />
        <ImportFigureTile
          label="Ganancia"
          value={formatPesos(totals.totalExpectedProfitCop)}
          tone={totals.totalExpectedProfitCop < 0 ? "risk" : "good"}
        />
        <ImportFigureTile label="Peso / CBM" value={`${Math.round(totals.totalWeightKg)} kg - ${totals.totalCbm}`} />
      </dl>
    </article>
  );
}
