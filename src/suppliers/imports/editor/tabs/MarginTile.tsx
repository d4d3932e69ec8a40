/*
 * Shows the overall margin of an import as a tile, marked as a risk when it is below `LOW_MARGIN`.
 */
import { LOW_MARGIN } from "../../costing";
import { ImportFigureTile } from "../../ImportFigureTile";
import { formatRatio } from "../../importFormats";
import type { ImportTotals } from "../../importRecord";

export function MarginTile({ totals: { marginGlobal } }: { totals: ImportTotals }) {
  // A margin exactly at the limit still counts as good.
  const tone = marginGlobal < LOW_MARGIN ? "risk" : "good";
  return <ImportFigureTile label="Margen global" value={formatRatio(marginGlobal)} tone={tone} />;
}
