/** The recovery screen and the panel for a failed start say the same. */
export const RECOVERY_TITLE = "Algo no salió bien en Quorvi.";
export const RECOVERY_EXPLANATION =
  "Tus datos no se han eliminado. Puedes intentar recargar o copiar un reporte técnico para soporte.";

export const RELOAD_LABEL = "Recargar Quorvi";
export const RELOADING_LABEL = "Recuperando Quorvi...";
export const HOME_LABEL = "Volver al inicio";
export const REFRESH_LABEL = "Actualizar Quorvi sin borrar tus datos";

/**
 * The keys are the states of the copy button, and CopyState follows from them: a new state starts
 * with its label here.
 */
export const COPY_LABELS = {
  idle: "Copiar reporte técnico",
  copying: "Copiando...",
  copied: "Reporte copiado",
  failed: "No se pudo copiar",
};
export type CopyState = keyof typeof COPY_LABELS;

/**
 * After this time the success label gives way to the idle one; the failure label stays.
 */
export const COPIED_LABEL_MS = 1_800;
