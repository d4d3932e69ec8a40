/*
 * Sorts errors of the file plugin by looking for known codes in the text that
 * `describePluginError` makes of them. Callers can tell a cancelled dialog from a failure, and get
 * a Spanish message for a failed opening.
 */
import { describePluginError } from "./nativeBridge";

/** What went wrong while a file was saved or opened, told from the codes that the shell puts into its errors. */
const OPEN_MESSAGES = [
  { codes: ["file_open_empty"], message: "El archivo seleccionado esta vacio." },
  { codes: ["file_open_too_large"], message: "El archivo supera el limite permitido." },
  { codes: ["file_open_picker_unavailable"], message: "No hay un selector de archivos disponible." },
  { codes: ["file_open_failed", "file_open_invalid"], message: "No se pudo leer el archivo seleccionado." },
];

export function isNativeFileSaveCancelled(error: unknown): boolean {
  return mentions(error, ["file_save_cancelled", "guardado cancelado"]);
}

export function isNativeFileOpenCancelled(error: unknown): boolean {
  return mentions(error, ["file_open_cancelled", "lectura cancelada"]);
}

/**
 * A cancelled opening has no entry in the list and would get the general message, so ask
 * `isNativeFileOpenCancelled` first.
 */
export function getNativeFileOpenErrorMessage(error: unknown): string {
  const known = OPEN_MESSAGES.find(({ codes }) => mentions(error, codes));
  return known?.message ?? "No se pudo abrir la copia de seguridad.";
}

function mentions(error: unknown, codes: string[]): boolean {
  const text = describePluginError(error);
  // A code may stand anywhere inside a longer text.
  return codes.some((code) => text.includes(code));
}
