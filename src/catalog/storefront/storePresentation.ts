import { buildSafeWhatsAppUrl } from "../../core/rules/whatsApp";
import { supportWhatsAppUrl } from "../../core/settings/deploymentSettings";
import { buildCatalogAboutBlocks } from "../about/aboutBlocks";
import type { StorefrontCatalog } from "../snapshot/storefrontCatalog";
import {
  getCatalogAboutPhotos,
  getCatalogContactMessage,
  getPrimaryWhatsAppUrl,
  getStoreCatalogContacts,
} from "../storeContacts";

const MOST_ABOUT_PHOTOS = 8;

/**
 * Returns the store's contacts and the address of its chat. For a store without a number, that is Quorvi's support, if
 * there is one.
 */
export function describeCatalogContacts(catalog: StorefrontCatalog) {
  const contacts = getStoreCatalogContacts(catalog);
  const contactMessage = getCatalogContactMessage(catalog);
  const message = contacts[0]?.message || contactMessage;
  const contactUrl = buildSafeWhatsAppUrl({ baseUrl: getPrimaryWhatsAppUrl(catalog), message }) || supportWhatsAppUrl;
  return { contacts, contactMessage, contactUrl };
}

/** Returns the store's photos and texts about itself. */
export function describeCatalogAbout(catalog: StorefrontCatalog) {
  const { blocks, description } = catalog.about;
  const photos = getCatalogAboutPhotos(catalog).slice(0, MOST_ABOUT_PHOTOS);
  const record = { catalogAboutBlocks: blocks, catalogAboutDescription: description, catalogAboutPhotos: photos };
  return { photos, blocks: buildCatalogAboutBlocks(record, { imageLimit: MOST_ABOUT_PHOTOS }) };
}
