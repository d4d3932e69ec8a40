import type { StoreRecord } from "../../core/rules/accountRecords";
import { toFields } from "../../core/rules/cloudValues";
import { formatDateAndTime } from "../../core/rules/dateTexts";
import { isCatalogBlocked } from "../../core/rules/storeStatus";
import type { StatusTone } from "../../ui/controls/statusTones";
import type { PublishProgressEvent } from "../publish/publication";

/** What the device knows about the published catalog, besides the store's record. */
export interface CatalogPublication {
  isPublishing: boolean;
  progress: PublishProgressEvent | null;
  /** True when products or settings have changed since the last publication. Undefined until that was checked. */
  isOutdated: boolean | undefined;
  isOnline: boolean;
}

interface CatalogStatus {
  tone: StatusTone;
  label: string;
  text: string;
}

/** Describes what buyers see at the moment. The first state that applies is used. */
export function describeCatalogStatus(
  store: StoreRecord,
  { isPublishing, progress, isOutdated, isOnline }: CatalogPublication,
  restaurantMode: boolean,
): CatalogStatus {
  const publishedAt = formatDateAndTime(store.catalogPublishedAt);
  // No full stop follows, because a time already ends with one: "p. m."
  const seen = publishedAt && `Tus clientes ven lo publicado el ${publishedAt}`;
  const noun = restaurantMode ? "el menú" : "el catálogo";
  if (isPublishing) {
    return { tone: "info", label: "Publicando", text: progress?.message || `Actualizando ${noun} de tus clientes...` };
  }
  if (isCatalogBlocked(toFields(store)) || store.catalogIdentityRequired === true) {
    return { tone: "danger", label: "Bloqueado", text: `Tus clientes no pueden ver ${noun}. Escribe a soporte.` };
  }
  if (!seen) {
    return { tone: "warning", label: "Sin publicar", text: `Tus clientes todavía no ven ${noun} en este enlace.` };
  }
  if (store.catalogPaused === true) {
    return { tone: "warning", label: "En pausa", text: "Tus clientes ven un aviso de mantenimiento." };
  }
  if (isOutdated) {
    const next = isOnline ? "" : " Podrás publicar los cambios cuando vuelva la conexión.";
    return { tone: "warning", label: "Con cambios sin publicar", text: seen + next };
  }
  if (!isOnline) return { tone: "neutral", label: "Sin conexión", text: seen };
  return isOutdated === false
    ? { tone: "success", label: "Al día", text: seen }
    : { tone: "neutral", label: "Publicado", text: seen };
}
