import { loadStoreMediaObjectUrl } from "../../core/backend/storeMedia";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { isLocalImageSource, sanitizeImageSource } from "../../core/rules/safeAddresses";
import { withTimeout } from "../../core/runtime/timeLimits";
import { loadImage } from "../../ui/images/loadImage";
import { raceImages, releaseImage } from "../../ui/images/raceImages";
import { loadRemoteImageObjectUrl } from "../../ui/images/remoteImages";
import { raceShareImageCandidates } from "../../ui/images/shareImages";
import { listReceiptLogoCandidates } from "./receiptLogoCandidates";

/** A phone's owner waits less for a logo: a receipt can do without. */
const limits = isQuorviNativeAndroid()
  ? { raceMs: 3_200, downloadMs: 2_800, loadMs: 1_800 }
  : { raceMs: 4_200, downloadMs: 4_200, loadMs: 3_500 };

type Logo = HTMLImageElement | null;

/** The store's logo from the first of these places that has it. */
export function loadReceiptLogo(source: unknown): Promise<Logo> {
  const isNative = isQuorviNativeAndroid();
  return raceShareImageCandidates(listReceiptLogoCandidates(source), loadOnce, {
    preferPublicUrls: isNative,
    maxCandidates: isNative ? 6 : 4,
    timeoutMs: limits.raceMs,
  });
}

const loads = new Map<string, Promise<Logo>>();

/** What gave nothing is tried again with the next receipt. */
function loadOnce(source: string): Promise<Logo> {
  const known = loads.get(source);
  if (known) return known;
  const load = loadLogo(source).catch(() => null);
  loads.set(source, load);
  void load.then((logo) => !logo && loads.delete(source));
  return load;
}

async function loadLogo(source: string): Promise<Logo> {
  if (isLocalImageSource(source)) return loadInTime(source);
  const address = sanitizeImageSource(source);
  if (!address) return loadAndRelease(await loadStoreMediaObjectUrl(source));
  const attempts = [async () => loadAndRelease(await loadRemoteImageObjectUrl(address)), () => loadInTime(address)];
  const logo = await raceImages(
    attempts.map((load) => ({ load: async () => (await load().catch(() => null)) ?? ("" as const) })),
    limits.downloadMs,
  );
  return logo || null;
}

const RELEASED_AFTER_MS = 30_000;

async function loadAndRelease(src: string): Promise<Logo> {
  if (!src) return null;
  setTimeout(() => releaseImage(src), RELEASED_AFTER_MS);
  return loadInTime(src);
}

const loadInTime = (src: string) => withTimeout(loadImage(src), limits.loadMs);
