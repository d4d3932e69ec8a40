import {
  buildPosSaleDiagnostic,
  type PosSaleDiagnostic,
  storePosSaleDiagnostic,
} from "../../core/diagnostics/posSaleDiagnostic";
import type { PosSaleState } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";

declare global {
  interface Window {
    /** The last failure, which support asks for over the phone. */
    __quorviLastPosSaleProcessingError?: PosSaleDiagnostic;
  }
}

type FailureDetails = Pick<
  Parameters<typeof buildPosSaleDiagnostic>[0],
  "phase" | "inventoryPlan" | "isEditingExistingSale" | "isEditingOrderOnly"
>;

/** Keeps where the sale broke and what was in its cart. */
export function recordPosSaleFailure(
  { sale, shell }: { sale: PosSaleState; shell: PosShell },
  error: unknown,
  details: FailureDetails = {},
): PosSaleDiagnostic {
  const { cart, paymentMethod, hasShipping, loadedCatalogOrderId, loadedSavedCartId } = sale;
  const { activeStoreId, isOnline } = shell.settings;
  const diagnostic = buildPosSaleDiagnostic({
    activeStoreId,
    error,
    cart,
    paymentMethod,
    hasShipping,
    isOnline,
    loadedCatalogOrderId,
    loadedSavedCartId,
    ...details,
  });
  window.__quorviLastPosSaleProcessingError = diagnostic;
  storePosSaleDiagnostic(diagnostic);
  return diagnostic;
}
