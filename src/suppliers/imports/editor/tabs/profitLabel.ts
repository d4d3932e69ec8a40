import type { ImportCosting } from "../../costing";
import { hasImportCosts } from "../../importCosts";

/** Names the profit. Until the costs of importing are entered, it is only the profit on the goods. */
export const getProfitLabel = (costing: ImportCosting) =>
  hasImportCosts(costing) ? "Ganancia final" : "Ganancia (antes de costos de importación)";
