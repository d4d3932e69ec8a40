import { keepBegunRequest, takeBegunRequest } from "../runtime/begunRequests";
import { databaseAddress, firebaseWebConfig } from "../settings/backendSettings";

/** How the database is asked in plain requests, for scripts that have to stay small. */
const { projectId = "", apiKey = "" } = firebaseWebConfig;
const ROOT = `projects/${projectId}/databases/(default)/documents`;

/** The small documents by which buyers find catalogs. */
export const PUBLIC_CATALOGS = "public_catalogs";

export const getPublicDocumentName = (collection: string, id: string) => `${ROOT}/${collection}/${id}`;

export const getDatabaseCallUrl = (call: "batchGet" | "runQuery") =>
  `${databaseAddress}/v1/${ROOT}:${call}?key=${encodeURIComponent(apiKey)}`;

/** Begins to read a document. Whoever asks for it next finds the answer on its way. */
export function beginPublicDocument(collection: string, id: string): void {
  const name = getPublicDocumentName(collection, id);
  const body = JSON.stringify({ documents: [name] });
  keepBegunRequest(name, fetch(getDatabaseCallUrl("batchGet"), { method: "POST", body }));
}

/** The answer that was begun. Undefined if nobody has begun it, or if it failed. */
export async function takePublicDocument(name: string): Promise<Response | undefined> {
  const answer = await takeBegunRequest<Response>(name)?.catch(() => undefined);
  return answer?.ok ? answer : undefined;
}
