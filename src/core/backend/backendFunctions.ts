import { connectFunctionsEmulator, getFunctions } from "firebase/functions";
import { localBackend } from "../settings/backendSettings";
import { firebaseApp } from "./firebaseApp";

export const backendFunctions = getFunctions(firebaseApp, "us-central1");

if (localBackend) connectFunctionsEmulator(backendFunctions, localBackend.hostname, Number(localBackend.port));
