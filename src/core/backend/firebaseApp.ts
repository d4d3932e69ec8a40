import { initializeApp } from "firebase/app";
import { firebaseWebConfig } from "../settings/backendSettings";

export const firebaseApp = initializeApp(firebaseWebConfig);
