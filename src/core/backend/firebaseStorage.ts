import { connectStorageEmulator, getStorage } from "firebase/storage";
import { firebaseApp } from "./firebaseApp";
import { localBackend } from "./settings";

export const firebaseStorage = getStorage(firebaseApp);

if (localBackend) connectStorageEmulator(firebaseStorage, localBackend.hostname, Number(localBackend.port));
