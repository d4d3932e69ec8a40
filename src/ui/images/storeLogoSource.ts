import { loadStoreMediaObjectUrl } from "../../core/backend/storeMedia";
import { toText } from "../../core/rules/text";
import { canLoadImage } from "./loadImage";
import { raceImages, releaseImage } from "./raceImages";
import { loadRemoteImageObjectUrl } from "./remoteImages";

/** One of the places where a store's logo may lie. */
interface StoreLogoSource {
  /** In the record itself, among the cloud's files, or anywhere on the web. */
  type: "direct" | "storage" | "remote";
  value: string;
  /** Lower ones are tried earlier. */
  priority: number;
}

export interface ResolvedStoreLogo {
  src: string;
  /** True if it was made for the caller, who has to release it with `releaseImage`. */
  revokeOnClose: boolean;
}

/** The logo's fields of a store's record. */
interface LogoRecord {
  customLogo?: unknown;
  customLogoAsset?: unknown;
}

export function listStoreLogoSources({ customLogo, customLogoAsset }: LogoRecord): StoreLogoSource[] {
  const asset = (customLogoAsset ?? {}) as { path?: unknown; url?: unknown };
  const [logo, path, url] = [customLogo, asset.path, asset.url].map((value) => toText(value).trim());
  const sources: StoreLogoSource[] = [];
  const add = (type: StoreLogoSource["type"], value = "", priority = 0) => {
    const isKnown = sources.some((source) => source.type === type && source.value === value);
    if (value && !isKnown) sources.push({ type, value, priority });
  };
  if (isLocal(logo)) add("direct", logo);
  add("storage", path, 1);
  if (isLocal(url)) add("direct", url);
  else add("remote", url, 1);
  if (isWeb(logo)) add("remote", logo, isWeb(url) ? 2 : 1);
  return sources;
}

const isLocal = (value = "") => /^(data:image\/|blob:)/i.test(value);
const isWeb = (value = "") => /^https?:\/\//i.test(value);

const HEAD_START_MS = 250;
const LOAD_LIMIT_MS = 6_000;

/** The store's logo in a form that can be adjusted and saved again. What the record itself holds needs no network. */
export async function resolveStoreLogoSource(store: LogoRecord): Promise<ResolvedStoreLogo | null> {
  const sources = listStoreLogoSources(store);
  for (const { type, value } of sources) {
    if (type === "direct" && (await canLoadImage(value))) return { src: value, revokeOnClose: false };
  }
  const distant = sources.filter(({ type }) => type !== "direct");
  if (!distant.length) return null;
  const firstPriority = Math.min(...distant.map(({ priority }) => priority));
  const src = await raceImages(
    distant.map((source) => ({
      load: () => loadDistantLogo(source),
      delayMs: (source.priority - firstPriority) * HEAD_START_MS,
    })),
  );
  return src ? { src, revokeOnClose: /^blob:/i.test(src) } : null;
}

async function loadDistantLogo({ type, value }: StoreLogoSource): Promise<string> {
  const load = type === "storage" ? loadStoreMediaObjectUrl : loadRemoteImageObjectUrl;
  const src = await raceImages([{ load: () => load(value) }], LOAD_LIMIT_MS);
  if (src && (await canLoadImage(src))) return src;
  releaseImage(src);
  return "";
}
