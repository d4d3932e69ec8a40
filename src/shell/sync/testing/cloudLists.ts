import type { Backend } from "../../../../backend/startBackend";
import { withStore } from "../../../../backend/testing/storeData";
import { describeLists, type StoreLists } from "./storeLists";

/** A store's records as the cloud has them, for comparison with what a device describes. */
export function describeCloud(backend: Pick<Backend, "database">, ownerUid: string): Promise<StoreLists> {
  return withStore(backend, ownerUid, (account) =>
    describeLists((name) => account.list(name).map(([id, record]) => ({ ...record, id }))),
  );
}
