import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";

/** The ids that devices make, without their prefix: "m1x2y3z4-ab12cd-layaway". */
const GENERATED_ID_WITHOUT_PREFIX = /^[a-z0-9]{6,12}-[a-z0-9]{4,8}-layaway$/i;

/** Returns the id under which a credit is stored. Accepts the credit itself, or its sale, order or cart. */
export function getPersistedLayawayId(record: unknown): string {
  const { persistedLayawayId, layawayId, originalId, layawaySnapshot, id } = toFields(record);
  const snapshot = toFields(layawaySnapshot);
  const ids = [
    persistedLayawayId,
    layawayId,
    originalId,
    snapshot.persistedLayawayId,
    snapshot.layawayId,
    snapshot.originalId,
    snapshot.id,
    id,
  ];
  const found = ids.map((candidate) => toText(candidate).trim()).find(Boolean) ?? "";
  return GENERATED_ID_WITHOUT_PREFIX.test(found) ? `layaway-${found}` : found;
}
