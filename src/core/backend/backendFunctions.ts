import { connectFunctionsEmulator, getFunctions } from "firebase/functions";
import { functionsRegion, localBackend } from "../settings/backendSettings";
import { firebaseApp } from "./firebaseApp";

export const backendFunctions = getFunctions(firebaseApp, functionsRegion);

if (localBackend) connectFunctionsEmulator(backendFunctions, localBackend.hostname, Number(localBackend.port));
