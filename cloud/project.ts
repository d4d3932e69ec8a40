import { initializeApp } from "firebase-admin/app";
import { getFirestore } from "firebase-admin/firestore";
import { getStorage } from "firebase-admin/storage";
import { defineSecret } from "firebase-functions/params";
import { SecretBox } from "../backend/secretBox";
import { functionsRegion } from "../src/core/settings/functionsRegion";
import { CloudDatabase } from "./database/cloudDatabase";
import { BucketFiles } from "./files/bucketFiles";

/** The key that encrypts the stores' secrets. */
const secretsKey = defineSecret("QUORVI_SECRETS_KEY");

/** The most instances of a function. A new project's quota refuses any function that may have more. */
const MOST_INSTANCES = 10;

export const functionOptions = {
  region: functionsRegion,
  secrets: [secretsKey],
  maxInstances: MOST_INSTANCES,
  // Google's default of 256 MiB is nearly full once the functions are loaded.
  memory: "512MiB" as const,
};

/** True in Google's emulators, which know neither who writes nor the push service. */
export const isEmulated = process.env.FUNCTIONS_EMULATOR === "true";

export interface Project {
  /** The database, which remembers what was read and lets the changes of one account go together. */
  database: CloudDatabase;
  secrets: SecretBox;
  files: BucketFiles;
  /** The storage bucket with the application's files. */
  bucket: string;
}

let project: Project | undefined;

/** Returns the connections of this instance. They are made at the first call, since secrets can't be read before. */
export function openProject(): Project {
  project ??= connect();
  return project;
}

function connect(): Project {
  const key = secretsKey.value().trim();
  // Without the key, each instance would draw one of its own, and encrypt what no other can read.
  if (!key) throw new Error("QUORVI_SECRETS_KEY is empty: set it as docs/firebase.md says, and deploy again.");
  const app = initializeApp();
  const files = new BucketFiles(getStorage(app));
  const database = new CloudDatabase(getFirestore(app), { files });
  return { database, secrets: new SecretBox(key), files, bucket: app.options.storageBucket ?? "" };
}
