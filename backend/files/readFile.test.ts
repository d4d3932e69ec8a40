/*
 * Gives tryStoredFiles a running backend to work on: changes go through changeAsInCloud, files are
 * read through readFilesOf, and the storage client is signed in as the owner.
 */
import { changeAsInCloud } from "../asInCloud";
import { startBackend } from "../startBackend";
import { connectClient } from "../testing/connectClient";
import { tryStoredFiles } from "../testing/storedFiles";
import { readFilesOf } from "./readFile";

tryStoredFiles(async () => {
  const backend = await startBackend({ port: 0 });
  const { uid, storage } = await connectClient(backend, { email: "files@quorvi.test" });
  const { database } = backend;
  return {
    change: changeAsInCloud(database),
    readFile: readFilesOf(database),
    storage,
    ownerUid: uid,
    close: backend.close,
  };
});
