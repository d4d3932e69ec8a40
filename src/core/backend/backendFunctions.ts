/*
 * Binds the SDK's functions to this app and the configured address.
 */
import { getFunctions } from "firebase/functions";
import { functionsAddress } from "../settings/backendSettings";
import { firebaseApp } from "./firebaseApp";

export const backendFunctions = getFunctions(firebaseApp, functionsAddress);
