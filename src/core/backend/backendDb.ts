import {
  connectFirestoreEmulator,
  initializeFirestore,
  memoryEagerGarbageCollector,
  memoryLocalCache,
} from "firebase/firestore";
import { localBackend } from "../settings/backendSettings";
import { firebaseApp } from "./firebaseApp";

/**
 * The device's own database keeps the records: the SDK forgets each as soon as nobody listens to it. Else it would go on
 * comparing years of sales with every answer, and ask one by one for those that others have deleted.
 */
const localCache = memoryLocalCache({ garbageCollector: memoryEagerGarbageCollector() });

export const backendDb = initializeFirestore(firebaseApp, { localCache });

if (localBackend) connectFirestoreEmulator(backendDb, localBackend.hostname, Number(localBackend.port));
