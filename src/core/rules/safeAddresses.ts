import { resolveAddress } from "../settings/catalogRoute";
import { hostingDomain } from "../settings/deploymentSettings";
import { parseAddress } from "../settings/storeAddresses";
import { sanitizePlainText, toText } from "./text";

/**
 * Addresses that a store writes down and its buyers open. Only the web's own schemes pass: any other could run a script
 * or open another application.
 */
interface AddressOptions {
  /** Also allows an address relative to the hosted site, such as "/politicas". */
  allowRelative?: boolean;
}

export function isSafeHttpUrl(text: unknown, options?: AddressOptions): boolean {
  const [place] = PLACE.exec(toText(text).trim()) ?? [];
  // The rest of the address can't make it unsafe, so the answer for its beginning is remembered.
  if (place) lastPlace = place === lastPlace?.place ? lastPlace : { place, isSafe: toSafeHttpUrl(place) !== "" };
  return place && lastPlace ? lastPlace.isSafe : toSafeHttpUrl(text, options) !== "";
}

const PLACE = /^https?:\/\/[^\s/?#\\]+(?=[/?#]|$)/i;
/** A catalog has thousands of photos in one place, and a phone takes long to read an address. */
let lastPlace: { place: string; isSafe: boolean } | undefined;

/** The whole address, or an empty text. */
export function toSafeHttpUrl(text: unknown, { allowRelative = false }: AddressOptions = {}): string {
  const address = toText(text).trim();
  if (!address || !(allowRelative || /^https?:\/\//i.test(address))) return "";
  return keepWebAddress(parseAddress(address, `https://${hostingDomain}`));
}

/** A safe address for a link in a text, relative to the page that shows it. */
export function resolvePageHttpUrl(text: unknown): string {
  const address = toText(text).trim();
  return address && keepWebAddress(resolveAddress(address));
}

function keepWebAddress(url: URL | null): string {
  return url && /^https?:$/.test(url.protocol) ? url.href : "";
}

/** Drawings are left out: an SVG file can hold scripts. */
const INLINE_PHOTO = /^data:image\/(png|jpe?g|webp|gif);base64,[a-z\d+/=\s]+$/i;

/** A photo's address, or the photo itself where it still lies inside its record. */
export function sanitizeImageSource(source: unknown): string {
  const text = toText(source).trim();
  return INLINE_PHOTO.test(text) ? text.replace(/\s/g, "") : toSafeHttpUrl(text);
}

export function isLocalImageSource(source: unknown): boolean {
  return /^\s*(data:image\/|blob:)/i.test(toText(source));
}

export function sanitizeRemoteUrl(source: unknown): string {
  return isLocalImageSource(source) ? "" : toSafeHttpUrl(source);
}

/** Null for a link that leads nowhere. */
export function sanitizeSocialLink<Link extends { network?: unknown; url?: unknown }>(link: Link) {
  const url = toSafeHttpUrl(link.url);
  return url ? { ...link, network: sanitizePlainText(link.network, 40), url } : null;
}

/** Cleans a value that an integration's sign-in page sends back in its address. */
export function sanitizeOAuthParam(value: unknown, maxLength: number): string {
  return toText(value)
    .replace(/[^\w-]/g, "")
    .slice(0, maxLength);
}
