import { connectFirestoreEmulator, getFirestore } from "firebase/firestore";
import { firebaseApp } from "./firebaseApp";
import { localBackend } from "./settings";

export const backendDb = getFirestore(firebaseApp);

if (localBackend) connectFirestoreEmulator(backendDb, localBackend.hostname, Number(localBackend.port));
