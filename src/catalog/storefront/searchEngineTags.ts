import { toPlainTextExcerpt } from "../../core/rules/richText/plainTextExcerpt";
import { getStoreThumbnailUrl } from "../../core/rules/storeLogo";
import { isCatalogBlocked, isCatalogPaused } from "../../core/rules/storeStatus";
import { sanitizePlainText } from "../../core/rules/text";
import { setDocumentTitle } from "../../core/runtime/documentTitle";
import { isCompositeCatalogId } from "../../core/settings/storeAddresses";
import { getProductThumbnailUrl } from "../../goods/model/productImages";
import { getAboutBlocksText } from "../about/aboutBlocks";
import { getStoreCatalogUrl, getStoreProductUrl } from "../buyerLinks";
import { getCatalogIdFromLocation } from "../catalogIdFromLocation";
import type { CatalogModes } from "../catalogModes";
import type { CatalogRouteState } from "../catalogRouteState";
import { normalizeGoogleSiteVerificationToken } from "../siteVerificationToken";
import type { StorefrontCatalog } from "../snapshot/storefrontCatalog";
import { setCanonicalAddress, setMeta, setStructuredData } from "./headTags";
import type { StorefrontProduct } from "./storefrontProps";
import { readStoreIdentity } from "./storeIdentity";
import { describeCatalogAbout } from "./storePresentation";
import { buildProductSchema, buildStoreSchema } from "./structuredData";

/** What a buyer currently sees of a catalog. */
export interface ShownCatalog {
  catalog: StorefrontCatalog;
  products?: readonly StorefrontProduct[];
  /** The product that is open. */
  product?: StorefrontProduct | null;
  /** The name of the product in the catalog's addresses. */
  productToken?: string;
  /** Missing for a catalog that is closed. */
  modes?: Pick<CatalogModes, "canShowAbout" | "policies">;
  view?: Pick<CatalogRouteState, "aboutOpen" | "policiesOpen">;
  /** Set by an online store, which describes its pages itself and has windows of its own. */
  face?: { loadWindowsAhead: () => Promise<void> };
}

/** Updates the page's head, for search engines and for the chats in which its address is shared. */
export function applyCatalogSeoTags(shown: ShownCatalog): void {
  const { catalog, product } = shown;
  const { title, description, address } = describePage(shown);
  const { name: storeName } = readStoreIdentity(catalog);
  const isClosed = isCatalogBlocked(catalog) || isCatalogPaused(catalog);
  const storeImage = getStoreThumbnailUrl(catalog);
  const image = product ? getProductThumbnailUrl(product, storeImage) : storeImage;
  const imageText = product?.name || storeName;
  const excerpt = description.slice(0, 180);

  setDocumentTitle(title);
  setMeta("name", {
    description: description.slice(0, 160),
    robots: isClosed ? "noindex,nofollow" : "index,follow,max-image-preview:large",
    "google-site-verification": normalizeGoogleSiteVerificationToken(
      catalog.settings.googleMerchantSiteVerificationToken,
    ),
    "twitter:card": product ? "summary_large_image" : "summary",
    "twitter:title": title,
    "twitter:description": excerpt,
    "twitter:image": image,
    "twitter:image:alt": imageText,
  });
  setMeta("property", {
    "og:title": title,
    "og:description": excerpt,
    "og:url": address,
    "og:type": product ? "product" : "website",
    "og:site_name": storeName,
    "og:image": image,
    "og:image:secure_url": image,
    "og:image:alt": imageText,
    // The size is only known for the picture of the logo.
    "og:image:width": product ? "" : "192",
    "og:image:height": product ? "" : "192",
    "og:image:type": product ? "" : "image/png",
  });
  setCanonicalAddress(address);
  const page = { catalog, storeName, description, address };
  const schema = product ? buildProductSchema(page, product) : buildStoreSchema(page, shown.products ?? []);
  setStructuredData("quorvi-catalog-schema", { "@context": "https://schema.org", ...schema });
}

interface PageDescription {
  title: string;
  description: string;
  /** The canonical address, under which search engines list the page. */
  address: string;
}

function describePage({ catalog, product, productToken = "", modes, view }: ShownCatalog): PageDescription {
  const { name } = readStoreIdentity(catalog);
  const policies = view?.policiesOpen ? modes?.policies : null;
  const about = modes?.canShowAbout
    ? toPlainTextExcerpt(getAboutBlocksText(describeCatalogAbout(catalog).blocks), 260)
    : "";
  const store = describeStore(catalog);
  const here = location.origin + location.pathname;
  if (product) {
    const title = sanitizePlainText(product.name, 140) || name;
    return {
      title,
      description: toPlainTextExcerpt(product.description, 260) || `Compra ${title} en ${name}.`,
      address: getStoreProductUrl(store, catalog.ownerUid, productToken),
    };
  }
  if (view?.aboutOpen && modes?.canShowAbout) {
    const description = about || `Conoce ${name}. Catalogo creado con Quorvi.`;
    return { title: `${name} | Quienes somos`, description, address: here };
  }
  if (policies) {
    const description = toPlainTextExcerpt(policies.contentHtml, 260) || `${policies.title} de ${name}.`;
    return { title: `${name} | ${policies.title}`, description, address: here };
  }
  return {
    title: catalog.seo.title || `${name} | Catalogo`,
    description: catalog.seo.description || about || describeOffer(name),
    address: getStoreCatalogUrl(store, catalog.ownerUid),
  };
}

const describeOffer = (name: string) =>
  `Explora el catálogo de ${name}. Consulta fotos, precios y disponibilidad de sus productos y realiza tu pedido.`;

/**
 * Two stores can have the same short address. A buyer who came by a catalog's full id may be in the store that didn't
 * get it, so its canonical address stays the full one.
 */
function describeStore({ storeId, storeName, slug }: StorefrontCatalog) {
  const catalogSlugTaken = isCompositeCatalogId(getCatalogIdFromLocation());
  return { id: storeId, name: storeName, publicSlug: slug, catalogSlugTaken };
}
