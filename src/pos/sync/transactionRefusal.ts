import type { MissingUnits } from "../../goods/stock/missingUnits";
import type { LocalFirstRecordState } from "../../local-first/outboxTypes";

/** The texts that the device's records get for each refusal. */
const REASONS = {
  "duplicate-remote-id": "Ya existe un documento remoto con otro identificador local.",
  "partial-remote-sync": "Sincronizacion remota parcial detectada. No se aplico stock de nuevo.",
  "stock-insufficient": "Stock remoto insuficiente al sincronizar.",
  "invalid-inventory-plan": "Plan remoto de inventario invalido al sincronizar.",
};

/** Whether the device's record says that other tills had sold the same units. */
export const isRefusedForShortage = ({ status, conflictReason }: LocalFirstRecordState) =>
  status === "conflict" && conflictReason === REASONS["stock-insufficient"];

interface RefusalDetails {
  /** Ids of its records that the cloud uses for others. */
  takenIds?: string[];
  /** Units that the cloud didn't have: what a person reads of it, before they let the sale pass. */
  untakenStock?: MissingUnits[];
}

/** The cloud can't take a transaction as it is, and another attempt alone doesn't cure it. */
export class TransactionRefusal extends Error {
  constructor(
    readonly code: keyof typeof REASONS,
    readonly conflicts: object[] = [],
    readonly details: RefusalDetails = {},
  ) {
    super(REASONS[code]);
  }
}
