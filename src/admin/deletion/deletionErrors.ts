import { getBackendErrorReason } from "../../core/backend/cloudErrors";
import { getUnauthenticatedErrorMessage } from "../../core/backend/secureSession";
import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";

const REFUSALS: Partial<Record<string, string>> = {
  store_deletion_in_progress:
    "Esta tienda ya se está eliminando de forma segura. Espera a que termine antes de intentarlo otra vez.",
  account_restoration_in_progress: "Esta cuenta se está restaurando. Espera a que termine antes de eliminarla.",
  account_usage_not_acknowledged:
    "La cuenta registró actividad después de la revisión. Cancela y revísala otra vez antes de eliminarla.",
  account_trash_missing: "Este respaldo ya no está en la papelera. Actualiza la lista.",
  account_trash_expired: "Este respaldo ya cumplió 45 días y no se puede restaurar.",
};

/** Why the cloud refuses to delete, for a person. Empty where it gives no reason that people know. */
function getDeletionErrorMessage(error: unknown): string {
  return REFUSALS[getBackendErrorReason(error)] ?? "";
}

/** The same for any failure: what was not done, and for support at which step and with which code. */
export function describeDeletionFailure(error: unknown, whatFailed: string): string {
  const { scope, collectionName } = toFields(error);
  const place = collectionName ? ` en ${toText(scope) || "borrado"} / ${collectionName}` : "";
  return describeAccountFailure(error, whatFailed + place);
}

/** For makers, who name no step. */
export function describeAccountFailure(error: unknown, whatFailed: string): string {
  const { code } = toFields(error);
  const known = getDeletionErrorMessage(error) || getUnauthenticatedErrorMessage(error);
  return known || `${whatFailed}${code ? ` (${code})` : ""}`;
}
