/** The texts that the device's records get for each refusal. */
const REASONS = {
  "duplicate-remote-id": "Ya existe un documento remoto con otro identificador local.",
  "partial-remote-sync": "Sincronizacion remota parcial detectada. No se aplico stock de nuevo.",
  "stock-insufficient": "Stock remoto insuficiente al sincronizar.",
  "invalid-inventory-plan": "Plan remoto de inventario invalido al sincronizar.",
};

/** The cloud can't take a transaction as it is, and another attempt alone doesn't cure it. */
export class TransactionRefusal extends Error {
  constructor(
    readonly code: keyof typeof REASONS,
    readonly conflicts: object[] = [],
    /** Ids of its records that the cloud uses for others. */
    readonly takenIds: string[] = [],
  ) {
    super(REASONS[code]);
  }
}
