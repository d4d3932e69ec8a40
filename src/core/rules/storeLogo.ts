import { imageProxyUrl, productAddress } from "../settings/deploymentSettings";
import { type Fields, toFields } from "./cloudValues";
import { readPublicDesign } from "./publicDesign";
import { sanitizeRemoteUrl } from "./safeAddresses";
import { firstText } from "./text";

/** A changed query brings the new picture to those who have kept the old one. */
export const APPLICATION_ICON = `${productAddress}/pwa-icon-192-v10.png?v=store-logo-fallback-2`;

/** The logo as a small square picture, which chats show beside a link. Quorvi's own icon for a store without one. */
export function getStoreThumbnailUrl(record: object): string {
  const store = toFields(record);
  const { logoThumbUrl } = toFields(store.store);
  const brand = readBrand(store);
  const { thumbUrl, thumbnailUrl } = toFields(brand.logoAsset);
  const small = [logoThumbUrl, store.logoThumbUrl, store.logoThumbnailUrl, brand.logoThumbUrl, thumbUrl, thumbnailUrl];
  const logo = small.map(sanitizeRemoteUrl).find(Boolean) ?? getStoreLogoUrl(record);
  return logo ? scaleLogo(logo) : APPLICATION_ICON;
}

/** Empty for a store without one. */
export function getStoreLogoUrl(record: object): string {
  const store = toFields(record);
  const { logoUrl } = toFields(store.store);
  return sanitizeRemoteUrl(
    firstText(store.storeLogo, logoUrl, store.customLogo, readBrand(store).logoUrl, store.logoUrl),
  );
}

function readBrand({ settings, premiumStoreConfig }: Fields): Fields {
  return toFields(readPublicDesign(toFields(toFields(settings).premiumStoreConfig ?? premiumStoreConfig)).brand);
}

/** Scales the logo down, or returns it unchanged where no service scales pictures. */
function scaleLogo(logo: string): string {
  if (!imageProxyUrl) return logo;
  const address = new URL(imageProxyUrl);
  const size = { w: "192", h: "192", fit: "contain", cbg: "transparent", output: "png", q: "92" };
  const query = { url: logo, ...size, quorviPreview: "catalog-store-thumb-v3" };
  for (const [key, value] of Object.entries(query)) address.searchParams.set(key, value);
  return address.href;
}
