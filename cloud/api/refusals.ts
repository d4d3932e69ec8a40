import { HttpsError } from "firebase-functions/https";
import { ServiceError } from "../../backend/errors";

/** By their numbers in Firestore's protocol: others changed the same rows all the while, or the database is out of reach. */
const BUSY: unknown[] = [4, 8, 10, 14];

const TRY_AGAIN = "La nube de Quorvi no pudo terminar esto. Intenta de nuevo en un momento.";

/** What the caller is told. Of an error that nobody foresaw that is nothing of its insides. */
export function toRefusal(error: unknown): HttpsError {
  if (error instanceof HttpsError) return error;
  if (error instanceof ServiceError) {
    const code = error.status.toLowerCase().replaceAll("_", "-") as HttpsError["code"];
    return new HttpsError(code, error.message, error.details);
  }
  const isBusy = BUSY.includes((error as { code?: unknown } | undefined)?.code);
  return new HttpsError(isBusy ? "unavailable" : "internal", TRY_AGAIN);
}
