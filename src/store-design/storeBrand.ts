/*
 * Turns the stored brand and cover settings of an online store into complete records, with a
 * default or an empty value where a setting is missing or unusable. The profile reader hands the
 * stored brand and the stored hero to both readBrand and readHero, so each can borrow the other's
 * picture fit and focal point without waiting for its result. Uploaded pictures go through
 * readImageAsset, and the address of a valid one wins over an address stored as plain text.
 */
import { type Fields, toFields } from "../core/rules/cloudValues";
import { normalizeHexColor } from "../core/rules/colours";
import { toAmount } from "../core/rules/recordAmounts";
import { toPlainTextExcerpt } from "../core/rules/richText/plainTextExcerpt";
import { sanitizeRemoteUrl } from "../core/rules/safeAddresses";
import { firstText, sanitizePlainText } from "../core/rules/text";
import { readOnce } from "./readOnce";
import { pickListed } from "./storedValues";

const IMAGE_FITS = ["cover", "contain"] as const;
/**
 * The cast tells the compiler that the list isn't empty, which it can't see through the spreads.
 */
const FOCAL_POINTS = [
  "center",
  ...["top", "bottom", "left", "right"],
  ...["top-left", "top-right", "bottom-left", "bottom-right"],
] as [string, ...string[]];

/**
 * Reads how the online store presents the shop. Missing values are taken from public data of the store, never from the
 * account's own address and phone number.
 */
export function readBrand(stored: Fields, hero: Fields, store: Fields) {
  const colors = toFields(stored.colors);
  // Only the first text found is tried, and then the store's own colour. With "blue" as
  // primaryColor, "#ff0000" in colors.primary and "#123456" in the store, "blue" is picked and
  // can't be normalized, so the result is "#123456" and not "#ff0000".
  const primaryColor =
    normalizeHexColor(firstText(stored.primaryColor, colors.primary, store.primaryColor)) ||
    normalizeHexColor(store.primaryColor) ||
    "#000000";
  const secondaryColor = normalizeHexColor(firstText(stored.secondaryColor, colors.secondary)) || "#111827";
  const accentColor = normalizeHexColor(firstText(stored.accentColor, colors.accent)) || "#16a34a";
  // Here the value within colors goes first, the other way round from the three colours above.
  const background = normalizeHexColor(firstText(colors.background, stored.backgroundColor)) || "#ffffff";
  const logoAsset = readImageAsset(stored.logoAsset);
  const coverAsset = readImageAsset(stored.coverAsset);
  // The four colours are settled before this record is built, because three of them appear twice,
  // on their own and within colors, and both places must agree.
  return {
    name: sanitizePlainText(firstText(stored.name, store.name, store.storeName), 90),
    logoAsset,
    logoUrl: logoAsset?.url ?? sanitizeRemoteUrl(firstText(stored.logoUrl, store.customLogo)),
    coverAsset,
    coverImageUrl: coverAsset?.url ?? sanitizeRemoteUrl(stored.coverImageUrl),
    coverImageFit: pickListed(IMAGE_FITS, firstText(stored.coverImageFit, hero.imageFit)),
    coverImageFocalPoint: pickListed(FOCAL_POINTS, firstText(stored.coverImageFocalPoint, hero.imageFocalPoint)),
    primaryColor,
    secondaryColor,
    accentColor,
    colors: { primary: primaryColor, secondary: secondaryColor, accent: accentColor, background },
    typography: pickListed(["system", "modern", "classic"], stored.typography),
    slogan: sanitizePlainText(stored.slogan, 120),
    description: sanitizePlainText(stored.description, 600) || toPlainTextExcerpt(store.catalogAboutDescription, 600),
    whatsapp: sanitizePlainText(firstText(stored.whatsapp, store.catalogWhatsapp, store.whatsapp), 80),
    contactEmail: sanitizePlainText(stored.contactEmail, 120),
    backgroundStyle: pickListed(["light", "soft", "gradient", "dark"], stored.backgroundStyle),
    buttonStyle: pickListed(["rounded", "solid", "outline"], stored.buttonStyle),
    cardStyle: pickListed(["soft", "elevated", "minimal"], stored.cardStyle),
  };
}

/** Reads the texts and the layout of the store's cover. */
export function readHero(stored: Fields, brand: Fields) {
  // The badge and the statistics are shown unless the stored value is exactly false, so a store
  // that never set them has both. An emptied button label gets its default text again, whereas
  // title and subtitle may stay empty.
  return {
    title: sanitizePlainText(stored.title, 120),
    subtitle: sanitizePlainText(stored.subtitle, 220),
    ctaPrimaryLabel: sanitizePlainText(stored.ctaPrimaryLabel, 40) || "Ver productos",
    ctaSecondaryLabel: sanitizePlainText(stored.ctaSecondaryLabel, 40) || "Hacer pedido",
    layout: pickListed(["editorial", "centered", "split"], stored.layout),
    imageFit: pickListed(IMAGE_FITS, firstText(stored.imageFit, brand.coverImageFit)),
    imageFocalPoint: pickListed(FOCAL_POINTS, firstText(stored.imageFocalPoint, brand.coverImageFocalPoint)),
    showVerifiedBadge: stored.showVerifiedBadge !== false,
    showStats: stored.showStats !== false,
  };
}

const IMAGE_TYPES = ["image/webp", "image/jpeg", "image/png"] as const;

/** Returns an uploaded picture, or null when its file can't be identified. */
export const readImageAsset = (stored: unknown) => readAsset(stored) ?? null;

const readAsset = readOnce((stored) => {
  const asset = toFields(stored);
  const path = sanitizePlainText(asset.path, 260);
  const url = sanitizeRemoteUrl(asset.url);
  // Both the path and the address are needed. A path "a" with the address "/relative" gives no
  // picture, since that address doesn't survive sanitizing, and readImageAsset turns the undefined
  // into null.
  if (!path || !url) return undefined;
  return {
    path,
    url,
    contentType: pickListed(IMAGE_TYPES, asset.contentType),
    size: toAmount(asset.size),
    width: toAmount(asset.width),
    height: toAmount(asset.height),
    uploadedAt: sanitizePlainText(asset.uploadedAt, 40),
  };
});
