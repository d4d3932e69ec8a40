import { initializeApp } from "firebase-admin/app";
import { getFirestore } from "firebase-admin/firestore";
import { getStorage } from "firebase-admin/storage";
import { defineSecret } from "firebase-functions/params";
import { SecretBox } from "../backend/secretBox";
import { functionsRegion } from "../src/core/settings/functionsRegion";
import { CloudDatabase } from "./database/cloudDatabase";
import { BucketFiles } from "./files/bucketFiles";

/** Enciphers what stores keep secret. */
const secretsKey = defineSecret("QUORVI_SECRETS_KEY");

/** A new project's quota refuses any function that may have more instances than these. */
const MOST_INSTANCES = 10;

export const functionOptions = {
  region: functionsRegion,
  secrets: [secretsKey],
  maxInstances: MOST_INSTANCES,
  // Google's 256 MiB are nearly full once the functions are loaded.
  memory: "512MiB" as const,
};

/** Google's emulators know neither who writes nor the push service. */
export const isEmulated = process.env.FUNCTIONS_EMULATOR === "true";

export interface Project {
  /** It remembers what was read, and lets the changes of one account go together. */
  database: CloudDatabase;
  secrets: SecretBox;
  files: BucketFiles;
  /** Where the application's files are. */
  bucket: string;
}

let project: Project | undefined;

/** One for the whole instance. Secrets can be read only once somebody calls. */
export function openProject(): Project {
  project ??= connect();
  return project;
}

function connect(): Project {
  const key = secretsKey.value().trim();
  // Each instance would draw one of its own, and close what no other can open.
  if (!key) throw new Error("QUORVI_SECRETS_KEY is empty: set it as the README says, and deploy the functions again.");
  const app = initializeApp();
  const files = new BucketFiles(getStorage(app));
  const database = new CloudDatabase(getFirestore(app), { files });
  return { database, secrets: new SecretBox(key), files, bucket: app.options.storageBucket ?? "" };
}
