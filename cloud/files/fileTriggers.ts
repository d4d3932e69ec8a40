import { getStorage } from "firebase-admin/storage";
import { onObjectFinalized, onObjectMetadataUpdated, type StorageEvent } from "firebase-functions/storage";
import { functionOptions, isEmulated, openProject } from "../project";
import { letPagesRead } from "./pageAccess";

const options = { ...functionOptions, maxInstances: 3, retry: true } as const;

/** Once for an instance: the first file that a store sends opens the bucket. */
let opened: Promise<void> | undefined;

const follow = async ({ data }: StorageEvent) => {
  const { files } = openProject();
  opened ??= letPagesRead(getStorage().bucket(data.bucket));
  await Promise.all([opened, files.closeFile(data)]);
};

/**
 * Cloud Storage gives each file that a device sends a token, and can give it another when somebody asks what is said of the file. An address
 * with a token opens it for good, to anybody: also to who was put out of the store since. Private files lose theirs at once.
 *
 * Google's emulator keeps a file's tokens whatever it is asked, and tells of each try: that would never end.
 */
export const fileTriggers = isEmulated
  ? {}
  : {
      followSentFile: onObjectFinalized(options, follow),
      followDescribedFile: onObjectMetadataUpdated(options, follow),
    };
