/*
 * Finds a picture of the store's logo among several possible places and gives null where a place
 * has none. `loadReceiptLogo` races the candidates, `loadOnce` shares one load per address between
 * receipts, and `loadLogo` picks the way to load by the kind of source. Time limits apply at each
 * of these stages except the shared one.
 */
import { loadStoreMediaObjectUrl } from "../../../core/backend/storeMedia";
import { isQuorviNativeAndroid } from "../../../core/native/nativeBridge";
import { isLocalImageSource, sanitizeImageSource } from "../../../core/rules/safeAddresses";
import { withTimeout } from "../../../core/runtime/timeLimits";
import { loadImage } from "../../../ui/images/loadImage";
import { raceImages, releaseImage } from "../../../ui/images/raceImages";
import { loadRemoteImageObjectUrl } from "../../../ui/images/remoteImages";
import { raceShareImageCandidates } from "../../../ui/images/shareImages";
import { listReceiptLogoCandidates } from "./receiptLogoCandidates";

interface LogoLimits {
  /** How many addresses are tried. */
  places: number;
  /**
   * For the race between all candidates.
   */
  raceMs: number;
  /**
   * For one address, across both ways of loading it.
   */
  downloadMs: number;
  /**
   * For a single image element to load.
   */
  loadMs: number;
}

/** On a phone less time is spent on the logo: a receipt can do without it. */
const receiptLimits: LogoLimits = isQuorviNativeAndroid()
  ? { places: 6, raceMs: 3_200, downloadMs: 2_800, loadMs: 1_800 }
  : { places: 4, raceMs: 4_200, downloadMs: 4_200, loadMs: 3_500 };

type Logo = HTMLImageElement | null;

/** The store's logo from the first of these places that has it. */
export function loadReceiptLogo(source: unknown, limits = receiptLimits): Promise<Logo> {
  return raceShareImageCandidates(listReceiptLogoCandidates(source), (place) => loadOnce(place, limits), {
    preferPublicUrls: isQuorviNativeAndroid(),
    maxCandidates: limits.places,
    timeoutMs: limits.raceMs,
  });
}

/**
 * Holds promises rather than pictures, so receipts drawn at the same time share one load. The key
 * is the address alone: a later call with other limits gets the load already begun.
 */
const loads = new Map<string, Promise<Logo>>();

/** Loads each logo once. An address that gave nothing is tried again with the next receipt. */
function loadOnce(source: string, limits: LogoLimits): Promise<Logo> {
  const known = loads.get(source);
  if (known) return known;
  // A failure becomes null here, so one bad address can't reject, and the clean-up below sees it
  // as a logo that wasn't found.
  const load = loadLogo(source, limits).catch(() => null);
  loads.set(source, load);
  void load.then((logo) => !logo && loads.delete(source));
  return load;
}

const RELEASED_AFTER_MS = 30_000;

async function loadLogo(source: string, { downloadMs, loadMs }: LogoLimits): Promise<Logo> {
  const loadInTime = (src: string) => withTimeout(loadImage(src), loadMs);
  const loadAndRelease = async (src: string) => {
    if (!src) return null;
    // The timer starts before loading, so the object URL is released even if loading fails. The
    // delay has to stay longer than `loadMs`, or the address could vanish while the image still
    // loads.
    setTimeout(() => releaseImage(src), RELEASED_AFTER_MS);
    return loadInTime(src);
  };
  if (isLocalImageSource(source)) return loadInTime(source);
  const address = sanitizeImageSource(source);
  // What doesn't pass as an image address is looked up in the store's media instead.
  if (!address) return loadAndRelease(await loadStoreMediaObjectUrl(source));
  const attempts = [async () => loadAndRelease(await loadRemoteImageObjectUrl(address)), () => loadInTime(address)];
  // Each attempt reports failure as an empty string instead of rejecting, and the last line turns
  // that back into null.
  const logo = await raceImages(
    attempts.map((load) => ({ load: async () => (await load().catch(() => null)) ?? ("" as const) })),
    downloadMs,
  );
  return logo || null;
}
