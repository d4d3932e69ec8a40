import { createOfflineDelivery } from "../../orders/flow/offlineDelivery";
import { useCollections } from "../state/collections";
import { beginLocalChange } from "./localChange";

export const queueOfflineDelivery = createOfflineDelivery({ beginLocalChange, getRecords: useCollections.getState });
