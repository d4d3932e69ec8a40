import type { Bucket } from "@google-cloud/storage";

/** Lets every page read files. The rules decide who may have a file, and no page is refused for its address. */
const ANY_PAGE = [{ origin: ["*"], method: ["GET"], maxAgeSeconds: 3_600 }];

/**
 * Lets pages fetch files from the bucket. A new project's bucket doesn't allow that: catalogs and invoices wouldn't
 * open, while photos would. If somebody has set it up in another way, it stays as it is.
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
