import { useEffect, useState } from "react";
import { setDocumentTitle } from "../../core/runtime/documentTitle";
import { productDomain } from "../../core/settings/deploymentSettings";
import {
  buildStoreSubdomainUrl,
  decodePathSegment,
  isCompositeCatalogId,
  normalizeStoreSlug,
  splitPath,
} from "../../core/settings/storeAddresses";
import { LoadingScreen } from "../../ui/LoadingScreen";
import { CatalogUnavailableScreen } from "../storefront/CatalogClosedScreens";
import { PublicCustomerForm } from "./PublicCustomerForm";
import { useFormCatalog } from "./useFormCatalog";

/** The page on which a store's customers enter their data: `/cliente/<store>`, on any host. */
export default function PublicCustomerFormPage() {
  const [routeId] = useState(() => decodePathSegment(splitPath(location.pathname)[1] ?? ""));
  const [ownAddress] = useState(() => findOwnAddress(routeId));
  useEffect(() => {
    if (ownAddress) location.replace(ownAddress);
  }, [ownAddress]);
  if (ownAddress) return <FormLoading />;
  return routeId ? <StoreForm routeId={routeId} /> : <FormUnavailable />;
}

/**
 * Returns the page's address on the store's own host, to which Quorvi's main host redirects. Empty for a store that
 * shares its name with another one, because it has no host of its own.
 */
function findOwnAddress(routeId: string): string {
  const isMainHost = [productDomain, `www.${productDomain}`].includes(location.hostname);
  if (!isMainHost || !routeId || isCompositeCatalogId(routeId)) return "";
  const slug = normalizeStoreSlug(routeId);
  return buildStoreSubdomainUrl(slug, `/cliente/${slug}`);
}

function StoreForm({ routeId }: { routeId: string }) {
  const { catalog, isLoading, retry } = useFormCatalog(routeId);
  const storeName = catalog?.storeName;
  useEffect(() => {
    if (storeName) setDocumentTitle(`Tus datos para ${storeName}`);
  }, [storeName]);
  if (isLoading) return <FormLoading />;
  if (!catalog || catalog.isBlocked) return <FormUnavailable onRetry={catalog ? undefined : retry} />;
  return <PublicCustomerForm catalog={catalog} />;
}

const FormLoading = () => <LoadingScreen label="Cargando formulario..." />;
const FormUnavailable = ({ onRetry }: { onRetry?: () => void }) => (
  <CatalogUnavailableScreen message="Formulario no disponible." onRetry={onRetry} />
);
