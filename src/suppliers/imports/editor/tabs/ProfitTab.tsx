/*
 * Shows what an import is expected to earn, what may be wrong with it and how the profit shifts
 * under other assumptions. Everything is derived from the one costing of the panel, so the totals,
 * the warnings and the scenarios describe the same state of the import. The tab only reads and
 * changes nothing in the panel.
 */
import { TriangleAlert } from "lucide-react";
import { useMemo } from "react";
import { formatPesos } from "../../../../core/rules/money";
import { QuorviStatusBadge } from "../../../../ui/controls/QuorviStatusBadge";
import { computeImportScenarios } from "../../costing";
import { ImportFigureTile } from "../../ImportFigureTile";
import { listImportWarnings } from "../../importWarnings";
import type { ImportPartProps } from "../importPanel";
import { useImportCosting } from "../panelState";
import { MarginTile } from "./MarginTile";
import { getProfitLabel } from "./profitLabel";

export function ProfitTab({ panel }: ImportPartProps) {
  const costing = useImportCosting(panel);
  // A total profit of exactly 0 is shown as good; only a loss turns its tile into a risk. The
  // margin tile judges by its own limit, so the two can differ in colour.
  const { totals } = costing;
  const warnings = listImportWarnings(costing);
  // The scenarios are computed again only when the costing is another object, so a render for
  // another reason reuses them. Each scenario has totals of its own, of which the tiles show just
  // the expected profit.
  const scenarios = useMemo(() => computeImportScenarios({ importRecord: costing }), [costing]);
  // The warnings section is left out when there are none. Their `type` is the key in the list, so
  // it has to be unique among the warnings of an import.
  return (
    <>
      <dl className="grid grid-cols-2 gap-2 lg:grid-cols-4">
        <ImportFigureTile label="Inversión" value={formatPesos(totals.totalInvestmentCop)} />
        <ImportFigureTile label="Venta esperada" value={formatPesos(totals.totalExpectedSalesCop)} />
        <ImportFigureTile
          label={getProfitLabel(costing)}
          value={formatPesos(totals.totalExpectedProfitCop)}
          tone={totals.totalExpectedProfitCop < 0 ? "risk" : "good"}
        />
        <MarginTile totals={totals} />
      </dl>
      {warnings.length > 0 && (
        <section className="rounded-card border border-line p-3">
          <h3 className="flex items-center gap-2 font-semibold">
            <TriangleAlert size={18} aria-hidden className="text-warn" />
            Alertas
          </h3>
          <ul className="mt-2 flex flex-wrap gap-2">
            {warnings.map(({ type, label }) => (
              <li key={type}>
                <QuorviStatusBadge tone="warning" label={label} />
              </li>
            ))}
          </ul>
        </section>
      )}
      <dl aria-label="Ganancia en otros escenarios" className="grid grid-cols-2 gap-2 lg:grid-cols-4">
        <ImportFigureTile label="TRM +5%" value={formatPesos(scenarios.trmUp5.totalExpectedProfitCop)} />
        <ImportFigureTile label="TRM -5%" value={formatPesos(scenarios.trmDown5.totalExpectedProfitCop)} />
        <ImportFigureTile
          label="Importación +10%"
          value={formatPesos(scenarios.importCostsUp10.totalExpectedProfitCop)}
        />
        <ImportFigureTile label="Resguardo usado" value={formatPesos(scenarios.reserveUsed.totalExpectedProfitCop)} />
      </dl>
    </>
  );
}
