import { deleteApp, initializeApp } from "firebase/app";
import { connectStorageEmulator, getStorage } from "firebase/storage";
import { initializeApp as initializeServer } from "firebase-admin/app";
import { getFirestore } from "firebase-admin/firestore";
import { getStorage as getServerStorage } from "firebase-admin/storage";
import { describe } from "vitest";
import { tryStoredFiles } from "../../backend/testing/storedFiles";
import { CloudDatabase } from "../database/cloudDatabase";
import { BucketFiles } from "./bucketFiles";

const host = process.env.FIREBASE_STORAGE_EMULATOR_HOST;
if (!host) console.info("Google's Storage emulator isn't here: functions didn't touch a project's files.");

describe.runIf(host)("on Google's emulators", () => {
  tryStoredFiles(async () => {
    const name = `files-${Date.now()}`;
    const project = { projectId: name, storageBucket: `${name}.appspot.com` };
    const server = initializeServer(project, name);
    const files = new BucketFiles(getServerStorage(server));
    const database = new CloudDatabase(getFirestore(server), { files, afterwards: async () => {} });

    const ownerUid = "ana";
    const device = initializeApp({ ...project, apiKey: "local" }, name);
    const storage = getStorage(device);
    const [hostname = "", port] = host?.split(":") ?? [];
    connectStorageEmulator(storage, hostname, Number(port), { mockUserToken: { sub: ownerUid } });
    return {
      change: (decide) => database.change(decide, ownerUid),
      readFile: files.readerOf(project.storageBucket),
      storage,
      ownerUid,
      close: () => deleteApp(device),
    };
  });
});
