/*
 * Builds plain schema.org objects for a catalog's page: one for an opened product, one for the
 * store with a sample of its offers. Both take the same page description, so the name, text and
 * address agree between them. Names and descriptions are reduced to plain text and photos to web
 * addresses before they go in.
 */
import { toAmount } from "../../core/rules/recordAmounts";
import { toPlainTextExcerpt } from "../../core/rules/richText/plainTextExcerpt";
import { getStoreLogoUrl } from "../../core/rules/storeLogo";
import { sanitizePlainText } from "../../core/rules/text";
import { getProductPriceRange } from "../../goods/menu/productPrices";
import { collectProductImageUrls, getItemThumbnailUrl } from "../../goods/model/productImages";
import type { StorefrontCatalog } from "../snapshot/storefrontCatalog";
import { getStoreSocialLinks } from "../storeContacts";
import { isCatalogItemSoldOut } from "./products/productState";
import type { StorefrontProduct } from "./storefrontProps";

/** What search engines read about a catalog's page, in the vocabulary of schema.org. */
interface DescribedPage {
  catalog: StorefrontCatalog;
  storeName: string;
  description: string;
  address: string;
}

const MOST_PHOTOS = 10;
const MOST_OFFERS = 12;

export function buildProductSchema(
  { catalog, storeName, description, address }: DescribedPage,
  product: StorefrontProduct,
) {
  // A name that is empty after cleaning gives way to the store's name. Photos are filtered before
  // they are cut, so two embedded photos followed by twelve addresses still yield ten.
  return {
    "@type": "Product",
    "@id": `${address}#product`,
    name: sanitizePlainText(product.name, 140) || storeName,
    description,
    url: address,
    image: collectProductImageUrls(product).filter(isAddress).slice(0, MOST_PHOTOS),
    offers: {
      "@type": "Offer",
      price: getProductPriceRange(product).price,
      priceCurrency: catalog.currency.code,
      availability: `https://schema.org/${isCatalogItemSoldOut(product) ? "OutOfStock" : "InStock"}`,
      url: address,
      seller: { "@type": "Organization", name: storeName },
    },
  };
}

/**
 * Offers the first twelve products in the order given, so the caller's order decides which ones
 * appear.
 */
export function buildStoreSchema(
  { catalog, storeName, description, address }: DescribedPage,
  products: readonly StorefrontProduct[],
) {
  // A missing description or an embedded thumbnail becomes undefined, which JSON leaves out,
  // rather than an empty value.
  return {
    "@type": "LocalBusiness",
    name: storeName,
    description,
    url: address,
    logo: getStoreLogoUrl(catalog) || `${location.origin}/pwa-icon-192-v10.png`,
    sameAs: getStoreSocialLinks(catalog).map(({ url }) => url),
    makesOffer: products.slice(0, MOST_OFFERS).map((product) => ({
      "@type": "Offer",
      itemOffered: {
        "@type": "Product",
        name: sanitizePlainText(product.name, 120),
        description: toPlainTextExcerpt(product.description, 240) || undefined,
        image: [getItemThumbnailUrl(product)].find(isAddress),
      },
      price: toAmount(product.price),
      priceCurrency: catalog.currency.code,
    })),
  };
}

/** Returns false for a photo that is stored in the record itself, which no search engine accepts. */
const isAddress = (photo: string) => /^https?:/i.test(photo);
