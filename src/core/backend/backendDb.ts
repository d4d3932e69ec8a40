import { connectFirestoreEmulator, getFirestore } from "firebase/firestore";
import { localBackend } from "../settings/backendSettings";
import { firebaseApp } from "./firebaseApp";

export const backendDb = getFirestore(firebaseApp);

if (localBackend) connectFirestoreEmulator(backendDb, localBackend.hostname, Number(localBackend.port));
