import { PublicCatalogPage } from "../catalog/storefront/PublicCatalogPage";
import { resolveAppRouteKind } from "./routeKind";

/** What a store's buyers open: its catalog, or the form for their data. */
export default function BuyersPage() {
  return resolveAppRouteKind(location) === "customer-form" ? <FormNotice /> : <PublicCatalogPage />;
}

/** Stands where the stores' customer forms will open. */
function FormNotice() {
  return (
    <main className="mx-auto flex min-h-dvh max-w-sm flex-col justify-center gap-2 p-4 text-center">
      <h1 className="font-semibold text-title">Esta página todavía no está disponible</h1>
      <p className="text-muted">Los formularios de las tiendas aún no se abren aquí. Escríbele a la tienda.</p>
    </main>
  );
}
