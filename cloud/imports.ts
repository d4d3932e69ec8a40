import { onDocumentCreated } from "firebase-functions/firestore";
import { REQUEST_TABLE } from "../backend/catalogImport/importJobs";
import { PUBLIC_SITES } from "../backend/catalogImport/readBatch";
import { readImport } from "../backend/catalogImport/readImport";
import { collectionPath, keyOf } from "./database/places";
import { functionOptions, openProject } from "./project";

const document = `${collectionPath(REQUEST_TABLE)}/{id}`;
/** Reading takes minutes. An instance reads the pages of a few shops at a time, and each page can be large. */
const room = { timeoutSeconds: 540, memory: "1GiB", concurrency: 5 } as const;

/**
 * Reads other shops' pages outside of `api`, which has to answer at once. If an instance dies, its work is sent to the
 * next one.
 */
export const imports = {
  readImports: onDocumentCreated({ ...functionOptions, ...room, document, retry: true }, async ({ params }) => {
    const key = keyOf(REQUEST_TABLE, params.id ?? "");
    const [ownerUid] = key.split("/");
    await readImport((decide) => openProject().database.change(decide, ownerUid), key, PUBLIC_SITES);
  }),
};
