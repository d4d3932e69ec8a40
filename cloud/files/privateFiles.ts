import { onObjectFinalized, onObjectMetadataUpdated, type StorageEvent } from "firebase-functions/storage";
import { functionOptions, isEmulated, openProject } from "../project";

const close = async ({ data }: StorageEvent) => {
  // Google's emulator keeps a file's tokens whatever it is asked, and tells of each try: that would never end.
  if (!isEmulated) await openProject().files.closeFile(data);
};

const options = { ...functionOptions, retry: true };

/**
 * Cloud Storage gives each file that a device sends a token, and can give it another when somebody asks what is said of the file. An address
 * with a token opens it for good, to anybody: also to who was put out of the store since. Private files lose theirs at once.
 */
export const fileTriggers = {
  closeSentFile: onObjectFinalized(options, close),
  closeDescribedFile: onObjectMetadataUpdated(options, close),
};
