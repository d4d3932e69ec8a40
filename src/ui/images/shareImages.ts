import { fileAddress } from "../../core/settings/backendSettings";
import { raceImages } from "./raceImages";

const STORAGE_ADDRESSES = [fileAddress, "https://storage.googleapis.com"];

/** Where a picture for a shared drawing may lie, from the nearest on; then the order of what opens without a sign-in. */
const SOURCES: { isOne: (source: string) => boolean; order: number; publicOrder: number }[] = [
  { isOne: (source) => /^(data:image\/|blob:)/i.test(source), order: 0, publicOrder: 0 },
  { isOne: (source) => source.startsWith("storeMedia/"), order: 1, publicOrder: 4 },
  { isOne: (source) => /^\/(?!\/)/.test(source), order: 2, publicOrder: 3 },
  {
    isOne: (source) => STORAGE_ADDRESSES.some((address) => source.startsWith(`${address}/`)),
    order: 3,
    publicOrder: 1,
  },
  { isOne: (source) => /^https?:\/\//i.test(source), order: 4, publicOrder: 2 },
  { isOne: () => true, order: 5, publicOrder: 5 },
];

interface ShareImageOptions {
  /** Prefers files' public addresses, which open sooner than their paths in the Android shell. */
  preferPublicUrls?: boolean;
  maxCandidates?: number;
  timeoutMs?: number;
}

/**
 * The first of a picture's sources that can be loaded, for a drawing that people share; null when none can, or not in time.
 * All start at once, so a loader has to bear that nobody waits for it any more.
 */
export async function raceShareImageCandidates<Image extends object>(
  candidates: readonly string[],
  load: (candidate: string) => Promise<Image | null | undefined>,
  { preferPublicUrls = false, maxCandidates = 5, timeoutMs = 5_000 }: ShareImageOptions = {},
): Promise<Image | null> {
  const sources = rankShareImageCandidates(candidates, preferPublicUrls).slice(0, maxCandidates);
  if (!sources.length) return null;
  const attempts = sources.map((source) => ({
    load: async () => (await load(source).catch(() => null)) ?? ("" as const),
  }));
  return (await raceImages(attempts, timeoutMs)) || null;
}

function rankShareImageCandidates(candidates: readonly string[], preferPublicUrls: boolean): string[] {
  const rank = (source: string) => {
    const kind = SOURCES.find(({ isOne }) => isOne(source));
    return (preferPublicUrls ? kind?.publicOrder : kind?.order) ?? SOURCES.length;
  };
  const distinct = new Set(candidates.map((candidate) => candidate.trim()).filter(Boolean));
  return [...distinct].sort((a, b) => rank(a) - rank(b));
}
