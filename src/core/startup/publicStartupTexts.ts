import type { PublicRouteKind } from "./publicRouteKind";

/** The entry couldn't load a module. Cancelled when the public start-up screen has offered its own way out. */
export const PUBLIC_STARTUP_MODULE_ERROR_EVENT = "quorvi:public-startup-module-error";

interface StartupLabels {
  loading: string;
  /** The text after a wait that makes people wonder whether anything still happens. */
  slow: string;
}

const STORE_LABELS: StartupLabels = { loading: "Cargando tienda...", slow: "Seguimos cargando tu tienda..." };

export const PUBLIC_STARTUP_LABELS: Record<PublicRouteKind, StartupLabels> = {
  "customer-form": { loading: "Cargando formulario...", slow: "Seguimos cargando el formulario..." },
  "premium-store": STORE_LABELS,
  storefront: STORE_LABELS,
  catalog: { loading: "Cargando catalogo...", slow: "Seguimos cargando el catalogo..." },
};
