import { accountDataPath, PlainDocuments } from "../plainDocuments";
import type { Backend } from "../startBackend";

/** An account's documents as functions see them: to prepare a test, and to look at what it left. */
export function withStore<Result>(
  { database }: Pick<Backend, "database">,
  ownerUid: string,
  use: (store: PlainDocuments) => Result,
): Promise<Result> {
  return database.change((draft) => use(new PlainDocuments(draft, accountDataPath(ownerUid))));
}
