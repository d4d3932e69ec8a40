import type { ImportCosting } from "../../costing";
import { hasImportCosts } from "../../importCosts";

/** Until somebody enters what the import costs, the profit is only that on the goods. */
export const getProfitLabel = (costing: ImportCosting) =>
  hasImportCosts(costing) ? "Ganancia final" : "Ganancia (antes de costos de importación)";
