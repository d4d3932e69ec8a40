import type { CSSProperties } from "react";
import { getColorBrightness, getContrastTextColor, normalizeHexColor } from "../../core/rules/colours";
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
/** A store's colour above this can't be told from the page. */
const WHITISH_ABOVE = 235;

/** The store's colour on its catalog's page, and in the dialogs above it. */
export function getCatalogThemeStyle({ catalogAccentColor, primaryColor }: StorefrontCatalog): CSSProperties {
  const accent = normalizeHexColor(catalogAccentColor) || normalizeHexColor(primaryColor) || "#000000";
  const contrast = getContrastTextColor(accent);
  const variables = {
    "--store-primary-color": accent,
    "--catalog-accent-color": accent,
    "--store-primary-contrast": contrast,
    "--catalog-accent-contrast": contrast,
    ...(getColorBrightness(accent) > WHITISH_ABOVE && { "--store-primary-line": "var(--app-border)" }),
  };
  return variables as CSSProperties;
}

/** To whom buyers write, and where that begins. Those of a store without a number reach Quorvi's own people. */
export function describeCatalogContacts(catalog: StorefrontCatalog) {
  const contacts = getStoreCatalogContacts(catalog);
  const contactMessage = getCatalogContactMessage(catalog);
  const message = contacts[0]?.message || contactMessage;
  const contactUrl = buildSafeWhatsAppUrl({ baseUrl: getPrimaryWhatsAppUrl(catalog), message }) || supportWhatsAppUrl;
  return { contacts, contactMessage, contactUrl };
}

/** Who the store is. */
export function describeCatalogAbout(catalog: StorefrontCatalog) {
  const { blocks, description } = catalog.about;
  const photos = getCatalogAboutPhotos(catalog).slice(0, MOST_ABOUT_PHOTOS);
  const record = { catalogAboutBlocks: blocks, catalogAboutDescription: description, catalogAboutPhotos: photos };
  return { photos, blocks: buildCatalogAboutBlocks(record, { imageLimit: MOST_ABOUT_PHOTOS }) };
}
