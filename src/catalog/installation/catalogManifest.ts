import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText, sanitizePlainText, slugify } from "../../core/rules/text";
import { parseStoreSubdomainHost, reencodePathSegment, splitPath } from "../../core/settings/storeAddresses";
import { isChatEdition } from "../../core/startup/bootScripts/pageChoices";

/** What a buyer's phone needs to know to install one store's catalog as an application of its own. */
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
  // The manifest of a catalog without a host of its own has no address, so nothing in it can be relative to that.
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

/** Where the installed catalog opens, also when it was installed from one of its products. */
function getCatalogStartPath(routePath: string, slug: string): string {
  const [kind = "", store] = splitPath(routePath);
  const isCatalog = ["catalog", "catalogo", "tienda"].includes(kind) && store;
  return isCatalog ? `/${kind}/${reencodePathSegment(store)}` : `/catalog/${slug}`;
}

/** Empty for a logo that has no address of its own. */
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

/** The store's own host serves the manifest itself. The version in its address brings a changed one at once. */
export function getStoreSubdomainManifestUrl(catalog: Fields, { hostname } = location): string {
  if (!parseStoreSubdomainHost(hostname)) return "";
  const version = firstText(catalog.snapshotVersion, catalog.generatedAt, catalog.updatedAt);
  return `${SUBDOMAIN_MANIFEST}?v=${slugifyManifestKey(version, "actual")}`;
}

/** What the rest of the site offers for installation. */
export function getDefaultManifestHref({ hostname, search } = location): string {
  if (parseStoreSubdomainHost(hostname)) return SUBDOMAIN_MANIFEST;
  return isChatEdition({ hostname, search, pathname: "/" }) ? "/manifest-chats.webmanifest" : "/manifest.webmanifest";
}
