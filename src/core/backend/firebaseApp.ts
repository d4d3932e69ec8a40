import { initializeApp } from "firebase/app";
import { firebaseWebConfig } from "./settings";

export const firebaseApp = initializeApp(firebaseWebConfig);
