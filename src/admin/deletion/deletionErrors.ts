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

/**
 * Returns the reason why the cloud refuses to delete, as a text for the person, or an empty text when there is no known
 * reason.
 */
function getDeletionErrorMessage(error: unknown): string {
  return REFUSALS[getBackendErrorReason(error)] ?? "";
}

/** Describes any failure. For support it includes the step and the code. */
export function describeDeletionFailure(error: unknown, whatFailed: string): string {
  const { scope, collectionName } = toFields(error);
  const place = collectionName ? ` en ${toText(scope) || "borrado"} / ${collectionName}` : "";
  return describeAccountFailure(error, whatFailed + place);
}

/** Describes a failure for Quorvi's staff, without the step. */
export function describeAccountFailure(error: unknown, whatFailed: string): string {
  const { code } = toFields(error);
  const known = getDeletionErrorMessage(error) || getUnauthenticatedErrorMessage(error);
  return known || `${whatFailed}${code ? ` (${code})` : ""}`;
}
