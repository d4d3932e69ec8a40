import { HttpsError } from "firebase-functions/https";
import { ServiceError } from "../../backend/errors";

const TRY_AGAIN = "La nube de Quorvi no pudo terminar esto. Intenta de nuevo en un momento.";

/** Returns what the caller is told. An unexpected error says nothing about its details. */
export function toRefusal(error: unknown): HttpsError {
  if (error instanceof HttpsError) return error;
  if (error instanceof ServiceError) {
    const code = error.status.toLowerCase().replaceAll("_", "-") as HttpsError["code"];
    return new HttpsError(code, error.message, error.details);
  }
  return new HttpsError("internal", TRY_AGAIN);
}
