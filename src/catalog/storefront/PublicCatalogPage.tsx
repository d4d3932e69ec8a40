import { useEffect, useState } from "react";
import { getCatalogIdFromLocation } from "../catalogRouteState";
import { getPublicVisibleProducts } from "../publicProducts";
import { loadPublicCatalogSnapshot } from "../snapshot/loadSnapshot";
import type { StorefrontCatalog } from "../snapshot/storefrontCatalog";

/** A store's catalog, for its buyers. */
export function PublicCatalogPage() {
  const [catalog, setCatalog] = useState<StorefrontCatalog | null>();
  useEffect(() => {
    void loadPublicCatalogSnapshot(getCatalogIdFromLocation()).then((load) =>
      setCatalog(load.ok ? load.catalog : null),
    );
  }, []);
  if (catalog === undefined) return <p>Cargando catálogo</p>;
  if (!catalog) return <p>Catalogo no disponible.</p>;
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
