import { connectFunctionsEmulator, getFunctions } from "firebase/functions";
import { firebaseApp } from "./firebaseApp";
import { localBackend } from "./settings";

export const backendFunctions = getFunctions(firebaseApp, "us-central1");

if (localBackend) connectFunctionsEmulator(backendFunctions, localBackend.hostname, Number(localBackend.port));
