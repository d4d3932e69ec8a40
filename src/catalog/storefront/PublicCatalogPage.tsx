import { isCatalogBlocked } from "../../core/rules/storeStatus";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { getCatalogIdFromLocation } from "../catalogIdFromLocation";
import { getPublicVisibleProducts } from "../publicProducts";
import { useCatalog } from "./useCatalog";

/** A store's catalog, for its buyers. */
export function PublicCatalogPage() {
  const { catalog, isLoading, failure, retry } = useCatalog(getCatalogIdFromLocation());
  if (isLoading) return <p>Cargando catálogo</p>;
  if (failure === "unreachable") return <QuorviPrimaryButton onClick={retry}>Reintentar</QuorviPrimaryButton>;
  if (!catalog) return <p>Catalogo no disponible.</p>;
  if (isCatalogBlocked(catalog)) return <p>Catalogo no disponible por revision.</p>;
  return (
    <main className="mx-auto max-w-5xl p-4">
      <h1 className="font-semibold text-title">{catalog.storeName}</h1>
      <ul>
        {getPublicVisibleProducts(catalog.items).map(({ id, name }) => (
          <li key={id}>{name}</li>
        ))}
      </ul>
    </main>
  );
}
