import { connectStorageEmulator, getStorage } from "firebase/storage";
import { localBackend } from "../settings/backendSettings";
import { firebaseApp } from "./firebaseApp";

export const firebaseStorage = getStorage(firebaseApp);

if (localBackend) connectStorageEmulator(firebaseStorage, localBackend.hostname, Number(localBackend.port));
