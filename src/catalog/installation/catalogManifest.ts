import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText, sanitizePlainText, slugify } from "../../core/rules/text";
import { parseStoreSubdomainHost, reencodePathSegment, splitPath } from "../../core/settings/storeAddresses";
import { isChatEdition } from "../../core/startup/bootScripts/pageChoices";

/** The data with which a buyer's phone installs a store's catalog as an application. */
interface CatalogManifest {
  name: string;
  short_name: string;
  description: string;
  lang: "es";
  id: string;
  start_url: string;
  scope: string;
  display: "standalone";
  prefer_related_applications: false;
  background_color: string;
  theme_color: string;
  icons: { src: string; sizes: string; type?: string; purpose: string }[];
}

interface ManifestInput {
  catalog: Fields;
  /** The path of the catalog's home. */
  routePath: string;
  origin: string;
}

export const FALLBACK_ICON = "/catalog-store-icon.svg";
export const SUBDOMAIN_MANIFEST = "/manifest.catalog.webmanifest";

export function buildPublicCatalogManifest({ catalog, routePath, origin }: ManifestInput): CatalogManifest {
  const name = getCatalogName(catalog);
  const slug = slugifyManifestKey(firstText(catalog.publicSlug, toFields(catalog.store).slug, name));
  const isSubdomain = parseStoreSubdomainHost(new URL(origin).hostname) !== null;
  // Without a host of its own, the catalog's manifest has no address, so its paths can't be relative.
  const locate = (path: string) => (isSubdomain ? path : new URL(path, origin).href);
  const home = isSubdomain ? "/" : locate(getCatalogStartPath(routePath, slug));
  const logo = findStoreLogo(catalog, origin);
  const colour = firstText(catalog.catalogAccentColor, catalog.primaryColor);
  return {
    name,
    short_name: name.slice(0, 30),
    description: `Catálogo público de ${name}`,
    lang: "es",
    id: isSubdomain ? "/" : `/catalog/${slug}`,
    start_url: home,
    scope: home,
    display: "standalone",
    prefer_related_applications: false,
    background_color: "#FFFFFF",
    theme_color: /^#[\da-f]{6}$/i.test(colour) ? colour.toUpperCase() : "#111827",
    icons: ["192x192", "512x512"].map((sizes, index) =>
      logo
        ? { src: locate(logo), sizes, purpose: "any" }
        : { src: locate(FALLBACK_ICON), type: "image/svg+xml", sizes, purpose: index ? "any maskable" : "any" },
    ),
  };
}

function getCatalogName(catalog: Fields): string {
  return sanitizePlainText(firstText(catalog.storeName, toFields(catalog.store).name), 120) || "Catálogo";
}

export function slugifyManifestKey(text: unknown, fallback = "tienda"): string {
  return slugify(sanitizePlainText(text, 160)).slice(0, 100) || fallback;
}

/**
 * Returns the path with which the installed catalog opens. It is the catalog's home, even if it was installed from the
 * page of a product.
 */
function getCatalogStartPath(routePath: string, slug: string): string {
  const [kind = "", store] = splitPath(routePath);
  const isCatalog = ["catalog", "catalogo", "tienda"].includes(kind) && store;
  return isCatalog ? `/${kind}/${reencodePathSegment(store)}` : `/catalog/${slug}`;
}

/** Returns the logo's address. Empty if the logo is stored in the record itself. */
function findStoreLogo(catalog: Fields, origin: string): string {
  const brands = [catalog, toFields(catalog.settings)].map(
    ({ premiumStoreConfig }) => toFields(premiumStoreConfig).brand,
  );
  const logo = firstText(
    ...[catalog.storeLogo, toFields(catalog.store).logoUrl],
    ...brands.map((brand) => toFields(brand).logoUrl),
  );
  if (!logo || !URL.canParse(logo, origin)) return "";
  const { protocol, href, pathname, search } = new URL(logo, origin);
  if (!/^https?:$/.test(protocol)) return "";
  return /^\/(?!\/)/.test(logo) ? pathname + search : href;
}

/**
 * Returns the address of the manifest on the store's own host. It contains the version, so that a changed manifest is
 * loaded at once.
 */
export function getStoreSubdomainManifestUrl(catalog: Fields, { hostname } = location): string {
  if (!parseStoreSubdomainHost(hostname)) return "";
  const version = firstText(catalog.snapshotVersion, catalog.generatedAt, catalog.updatedAt);
  return `${SUBDOMAIN_MANIFEST}?v=${slugifyManifestKey(version, "actual")}`;
}

/** Returns the manifest for all other pages of the site. */
export function getDefaultManifestHref({ hostname, search } = location): string {
  if (parseStoreSubdomainHost(hostname)) return SUBDOMAIN_MANIFEST;
  return isChatEdition({ hostname, search, pathname: "/" }) ? "/manifest-chats.webmanifest" : "/manifest.webmanifest";
}
