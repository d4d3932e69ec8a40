import { accountDataPath, PlainDocuments } from "../plainDocuments";
import type { Backend } from "../startBackend";

/** Gives access to an account's documents as functions see them, to prepare a test or to look at what it has left. */
export function withStore<Result>(
  { database }: Pick<Backend, "database">,
  ownerUid: string,
  use: (store: PlainDocuments) => Result,
): Promise<Result> {
  return database.change((draft) => use(new PlainDocuments(draft, accountDataPath(ownerUid))));
}
