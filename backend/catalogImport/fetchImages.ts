import { normalizeImportUrl } from "../../src/inventory/import/importAddress";
import type { FetchedImportImage, ImportImageAddress } from "../../src/inventory/import/importClient";
import { type FetchFailure, fetchPublicFile } from "./fetchPublicFile";

const MAX_IMAGE_BYTES = 5 * 1_024 * 1_024;
const IMAGE_LIMIT_MS = 20_000;

/**
 * Recognises pictures by their first bytes. What a site calls a picture can be anything, such as a drawing with a
 * script in it.
 */
const SIGNATURES: [type: string, signature: RegExp][] = [
  ["image/jpeg", /^\xff\xd8\xff/],
  ["image/png", /^\x89PNG/],
  ["image/webp", /^RIFF.{4}WEBP/s],
];

/** Returns a picture as text that fits into a record, or the reason why there is none. */
export async function fetchImage(
  { url, sourcePageUrl }: ImportImageAddress,
  localSites: readonly string[],
): Promise<FetchedImportImage> {
  try {
    const { body } = await fetchPublicFile(url, {
      accept: "image/webp,image/png,image/jpeg",
      referer: normalizeImportUrl(sourcePageUrl),
      maxBytes: MAX_IMAGE_BYTES,
      limitMs: IMAGE_LIMIT_MS,
      localSites,
    });
    const head = body.subarray(0, 16).toString("latin1");
    const type = SIGNATURES.find(([, signature]) => signature.test(head))?.[0];
    if (!type) return { errorCode: "catalog-import-image-invalid" };
    return { dataUrl: `data:${type};base64,${body.toString("base64")}` };
  } catch (failure) {
    return { errorCode: `catalog-import-image-${(failure as FetchFailure).reason}` };
  }
}
