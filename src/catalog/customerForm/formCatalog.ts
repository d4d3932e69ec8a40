import { toFields } from "../../core/rules/cloudValues";
import { isCatalogBlocked } from "../../core/rules/storeStatus";
import { asArray, firstText, toText } from "../../core/rules/text";
import {
  type CustomerFormConfig,
  hasPublicCustomerFormFields,
  normalizePublicCustomerFormConfig,
} from "../../customers/customerFormConfig";
import { listFormProducts } from "./formCatalogProducts";
import type { FormProduct } from "./formProducts";

/** The fields of a catalog that the page with the store's form needs. */
export interface FormCatalog {
  id: string;
  /** The account that receives the answers. */
  ownerUid: string;
  storeId: string;
  storeName: string;
  /** The colour of the form. Missing in catalogs that were published or stored before the form had one. */
  catalogAccentColor?: string;
  isBlocked: boolean;
  publicCustomerFormConfig: CustomerFormConfig;
  /** The products to choose from. Empty unless the form asks for them. */
  products: FormProduct[];
  snapshotVersion: string;
  generatedAt: string;
}

/** Reads a catalog or its index document. */
export function describeFormCatalog(record: object, fallbackId: string): FormCatalog {
  const catalog = toFields(record);
  const publicCustomerFormConfig = normalizePublicCustomerFormConfig(catalog);
  return {
    id: firstText(catalog.canonicalCatalogId, catalog.id, fallbackId),
    ownerUid: toText(catalog.ownerUid),
    storeId: toText(catalog.storeId),
    storeName: firstText(catalog.storeName) || "Tienda",
    catalogAccentColor: firstText(catalog.catalogAccentColor, catalog.primaryColor),
    isBlocked: isCatalogBlocked(catalog),
    publicCustomerFormConfig,
    products: publicCustomerFormConfig.productSelectorEnabled ? listFormProducts(readItems(catalog)) : [],
    snapshotVersion: toText(catalog.snapshotVersion),
    generatedAt: firstText(catalog.generatedAt, catalog.snapshotGeneratedAt),
  };
}

const readItems = ({ items, products }: { items?: unknown; products?: unknown }) => asArray(items ?? products);

/** Returns undefined if another source is needed: index documents contain no products, and old ones no form. */
export function buildCustomerFormFastCatalog(record: object, fallbackId: string): FormCatalog | undefined {
  const catalog = toFields(record);
  if (isCatalogBlocked(catalog)) return describeFormCatalog(catalog, fallbackId);
  const { productSelectorEnabled } = normalizePublicCustomerFormConfig(catalog);
  const lacksProducts = productSelectorEnabled && readItems(catalog).length === 0;
  return hasPublicCustomerFormFields(catalog) && !lacksProducts ? describeFormCatalog(catalog, fallbackId) : undefined;
}
