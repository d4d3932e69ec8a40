import { getStorage } from "firebase-admin/storage";
import { onObjectFinalized, onObjectMetadataUpdated, type StorageEvent } from "firebase-functions/storage";
import { functionOptions, isEmulated, openProject } from "../project";
import { letPagesRead } from "./pageAccess";

const options = { ...functionOptions, maxInstances: 3, retry: true } as const;

/** Done once for each instance. The first file that a store sends opens the bucket to the site's pages. */
let opened: Promise<void> | undefined;

const follow = async ({ data }: StorageEvent) => {
  const { files } = openProject();
  opened ??= letPagesRead(getStorage().bucket(data.bucket));
  await Promise.all([opened, files.closeFile(data)]);
};

/**
 * Takes the tokens away from private files. Cloud Storage gives a token to each file that a device sends, and can give
 * it another one when somebody asks for the file's description. An address with a token opens the file forever and for
 * everybody, including people who were removed from the store since.
 *
 * These triggers don't exist in Google's emulator. It keeps a file's tokens whatever it is asked, and reports each
 * attempt, which would never end.
 */
export const fileTriggers = isEmulated
  ? {}
  : {
      followSentFile: onObjectFinalized(options, follow),
      followDescribedFile: onObjectMetadataUpdated(options, follow),
    };
