/*
 * Turns the record of a store, or that of a catalog, into the part of the snapshot that presents
 * the store and its categories to buyers. A value that may be stored under several names is picked
 * with `firstSet`, then cleaned or given a default, and at the end `compactRecord` drops whatever
 * is still empty. Links and blocks that come out unusable are left out of their lists rather than
 * published empty. The colour of the buttons has its own function because the store's settings
 * publish it too.
 */
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { slugifyStoreName } from "../../core/rules/codes";
import { normalizeHexColor } from "../../core/rules/colours";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { toPlainTextExcerpt } from "../../core/rules/richText/plainTextExcerpt";
import { sanitizeRichTextHtml } from "../../core/rules/richText/sanitizeRichText";
import { sanitizeRemoteUrl, sanitizeSocialLink } from "../../core/rules/safeAddresses";
import { asArray, sanitizePlainText } from "../../core/rules/text";
import type { CatalogCategory } from "../../goods/model/catalogCategories";
import { clampAboutBlockHeight, getAboutBlockImages, normalizeAboutBlockFrame } from "../about/aboutBlocks";
import { serializeCatalogContacts } from "../storeContacts";
import type { SnapshotCategory, SnapshotStore } from "./snapshotRecord";
import { compactRecord, firstSet } from "./snapshotValues";

export const DEFAULT_CONTACT_MESSAGE = "Hola, quiero mas informacion";

/** Returns how a store presents itself to buyers. The source is its own record or that of a catalog. */
export function mapSnapshotStore(source: Fields): SnapshotStore {
  // The nested `about` block is asked first and the flat `catalogAbout…` names after it.
  const about = toFields(source.about);
  // Used twice below: as a field of its own and as an input for the list of contacts.
  const whatsapp = firstSet(source.whatsapp, source.catalogWhatsapp);
  const logo = firstSet(source.storeLogo, source.customLogo, source.logoUrl);
  const tint = firstSet(source.storeLogoTintColor, source.logoTintColor);
  // An empty list counts as set. With `about.photos` at [] the older `catalogAboutPhotos` are not
  // read, so photos that were removed do not come back.
  const photos = asArray(firstSet(about.photos, source.catalogAboutPhotos));
  const blocks = asArray(firstSet(about.blocks, source.catalogAboutBlocks));
  const links = asArray(firstSet(source.socialLinks, source.catalogSocialLinks));
  const description = firstSet(about.description, source.catalogAboutDescription, source.descriptionHtml);
  const message = firstSet(source.contactMessage, source.catalogContactMessage);
  const verification = firstSet(source.verificationStatus, source.catalogVerificationStatus);
  // Flags written with `|| undefined` appear only when they are true, whereas `logoTintEnabled` is
  // published as false too, because `compactRecord` keeps false. The slug follows the store's
  // name, and a stored slug is used only when there is no name.
  return compactRecord<SnapshotStore>({
    name: sanitizePlainText(firstSet(source.storeName, source.name), 120) || "Catalogo",
    slogan: sanitizePlainText(source.catalogSlogan, 120),
    slug: slugifyStoreName(firstSet(source.storeName, source.name, source.slug, "catalogo")),
    logoUrl: sanitizeRemoteUrl(logo),
    logoBackground: sanitizePlainText(firstSet(source.storeLogoBg, source.logoBackground), 40) || "black",
    logoTintEnabled: Boolean(source.storeLogoTintEnabled || source.logoTintEnabled),
    logoTintColor: normalizeHexColor(tint),
    primaryColor: normalizeHexColor(source.primaryColor) || DEFAULT_COLOR,
    catalogAccentColor: getCatalogAccentColor(source),
    descriptionHtml: sanitizeRichTextHtml(description),
    whatsapp: sanitizePlainText(whatsapp, 80),
    contacts: serializeCatalogContacts(firstSet(source.contacts, source.catalogContactPhones), whatsapp),
    contactMessage: sanitizePlainText(message, 500) || DEFAULT_CONTACT_MESSAGE,
    socialLinks: links.flatMap((link) => mapSocialLink(toFields(link))),
    aboutPhotos: photos.map(sanitizeRemoteUrl).filter(Boolean),
    aboutBlocks: blocks.flatMap((block) => mapSnapshotAboutBlock(toFields(block)) ?? []),
    verificationStatus: sanitizePlainText(verification, 40) || "not_submitted",
    catalogAccessBlocked: source.catalogAccessBlocked === true || undefined,
    catalogIdentityRequired: source.catalogIdentityRequired === true || undefined,
    businessType: isRestaurantModeEnabled(source) ? "restaurant" : undefined,
  });
}

/**
 * `mapSnapshotStore` stands above this constant but reads it only when called, after the module
 * has loaded.
 */
export const DEFAULT_COLOR = "#000000";

/** Returns the colour of the catalog's buttons. */
export function getCatalogAccentColor(source: Fields): string {
  // The value is chosen before it is checked as a colour. One that is set but normalizes to
  // nothing therefore gives black, not the primary colour.
  const color = firstSet(source.catalogAccentColor, toFields(source.settings).catalogAccentColor, source.primaryColor);
  return normalizeHexColor(color) || DEFAULT_COLOR;
}

/** Copies only the network and the address. The store's record may hold more about the account. */
function mapSocialLink(stored: Fields): { network: string; url: string }[] {
  // An address that `sanitizeSocialLink` turns down gives an empty list, which `flatMap` in the
  // caller drops.
  const link = sanitizeSocialLink(stored);
  return link ? [{ network: link.network, url: link.url }] : [];
}

/** Returns undefined for a block without content. */
function mapSnapshotAboutBlock(block: Fields) {
  const id = sanitizePlainText(block.id, 120);
  // Any type other than "image" is read as text, also a missing one.
  if (block.type !== "image") {
    const content = sanitizeRichTextHtml(firstSet(block.content, block.text, block.html));
    // The plain text serves only to see whether any words are left without the markup. What is
    // published is `content`, with its markup.
    return toPlainTextExcerpt(content, 5_000) ? compactRecord({ id, type: "text" as const, content }) : undefined;
  }
  // Duplicates are removed after cleaning, so two spellings that become the same address count
  // once. The first place is kept: photos a, b, a give a, b, with a as `src`.
  const images = [...new Set(getAboutBlockImages(block).map(sanitizeRemoteUrl).filter(Boolean))];
  const [src] = images;
  // The caller turns undefined into an empty list, so a block without a usable photo disappears.
  if (!src) return undefined;
  return compactRecord({
    id,
    type: "image" as const,
    src,
    images,
    frame: normalizeAboutBlockFrame(block.frame),
    height: clampAboutBlockHeight(block.height),
    alt: sanitizePlainText(block.alt, 160),
  });
}

export function mapSnapshotCategory(category: CatalogCategory, productCount: number): SnapshotCategory {
  // `active` and `visibleInCatalog` are written only when they are false, so a reader must take a
  // missing one as true. A `productCount` or `order` of 0 stays, because `compactRecord` drops
  // only null, undefined, empty texts and empty lists.
  return compactRecord<SnapshotCategory>({
    id: sanitizePlainText(category.id, 100),
    name: sanitizePlainText(category.name, 80),
    slug: slugifyStoreName(category.slug),
    description: sanitizePlainText(category.description, 160),
    imageUrl: sanitizeRemoteUrl(category.imageUrl),
    order: category.order,
    active: category.active ? undefined : false,
    visibleInCatalog: category.visibleInCatalog ? undefined : false,
    productCount,
    color: sanitizePlainText(category.color, 24),
  });
}
