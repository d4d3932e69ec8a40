import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import type { FunctionGroup } from "../functionCall";
import { readText } from "../plainData";

export const accountStoreFunctions: FunctionGroup = {
  /** Makes a store of the caller's own account. Asked again with the same id, it answers with the store as it is. */
  accountStoreCreate(request, call) {
    const { uid } = call.requireCaller();
    const storeId = readText(request, "storeId");
    if (!storeId || !isRecord(request.store)) {
      throw new ServiceError("INVALID_ARGUMENT", "Faltan los datos de la tienda.");
    }
    const documents = call.openAccount(uid);
    const existing = documents.get("stores", storeId);
    if (!existing) documents.set("stores", storeId, { ...request.store, id: storeId, ownerUid: uid });
    return { storePayload: documents.get("stores", storeId) ?? {} };
  },
};
