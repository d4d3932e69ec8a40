import type { Bucket } from "@google-cloud/storage";

/** Whose a file is, and who may have it, the rules say: no page is refused for its address. */
const ANY_PAGE = [{ origin: ["*"], method: ["GET"], maxAgeSeconds: 3_600 }];

/**
 * A new project's bucket lets no page fetch from it: catalogs and invoices wouldn't open, while photos would. Whoever has told it otherwise
 * is left to it.
 */
export async function letPagesRead(bucket: Bucket): Promise<void> {
  try {
    const [{ cors = [] }] = await bucket.getMetadata();
    if (cors.length === 0) await bucket.setCorsConfiguration(ANY_PAGE);
  } catch (error) {
    const rule = JSON.stringify(ANY_PAGE);
    console.error(
      `Pages can't read this project's files. Write ${rule} to cors.json, and run "${tell(bucket.name)}".`,
      error,
    );
  }
}

const tell = (bucket: string) => `gcloud storage buckets update gs://${bucket} --cors-file=cors.json`;
