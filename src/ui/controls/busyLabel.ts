import { isValidElement, type ReactNode } from "react";

const BUSY_WORDS =
  /actualizando|guardando|cargando|exportando|sincronizando|procesando|eliminando|subiendo|creando|cancelando|pausando|reanudando|recuperando|programando|preparando|probando|reconciliando/i;

/** Whether a button's own label says that work is under way. Never name a status like this on a button. */
export function isBusyButtonLabel(label: ReactNode): boolean {
  if (typeof label === "string" || typeof label === "number") return BUSY_WORDS.test(String(label));
  if (Array.isArray(label)) return label.some(isBusyButtonLabel);
  return isValidElement<{ children?: ReactNode }>(label) && isBusyButtonLabel(label.props.children);
}
