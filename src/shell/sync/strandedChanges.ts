import type { QuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { isOfOpenAccount, type listQueuedChanges } from "../../local-first/outboxQueue";

type QueuedChange = Awaited<ReturnType<typeof listQueuedChanges>>[number];

export type StrandedChange = Pick<QueuedChange, "storeId" | "status" | "entityType" | "operationType"> &
  Partial<Pick<QueuedChange, "ownerUid">>;

export interface ServedStores {
  /** The open store, whose own line tells of its waiting changes. */
  openId: string;
  /** The account's others: this device brings them what waits, too. */
  otherIds: readonly string[];
}

/**
 * Changes that stay until the device is in their store again, because its access was withdrawn, somebody signed out, or
 * another store admitted it. For stores that are still served, only refused changes count.
 */
export function findStrandedChanges<Change extends StrandedChange>(
  queue: readonly Change[],
  { openId, otherIds }: ServedStores,
): Change[] {
  return queue.filter(({ ownerUid, storeId, status }) => {
    const isOnItsWay = otherIds.includes(storeId) && status !== "failed" && status !== "conflict";
    return !isOfOpenAccount({ ownerUid }) || (storeId !== openId && !isOnItsWay);
  });
}

const SALES = ["sale", "order", "layaway", "restaurant_order"];

/**
 * "2 ventas y 1 cambio de La Esquina están solo en este dispositivo …" Empty where nothing waits. Whether their store will
 * ever open here again, nobody knows: it may be gone.
 */
export function describeStrandedChanges(
  changes: readonly StrandedChange[],
  storeNames: readonly string[],
  translate: QuorviLanguage["translate"],
): string {
  if (changes.length === 0) return "";
  const isSale = ({ entityType, operationType }: StrandedChange) =>
    operationType === "create" && SALES.includes(entityType);
  const saleCount = changes.filter(isSale).length;
  const otherCount = changes.length - saleCount;
  const sales =
    saleCount === 1 ? translate("1 venta", "1 sale") : translate(`${saleCount} ventas`, `${saleCount} sales`);
  const others =
    otherCount === 1 ? translate("1 cambio", "1 change") : translate(`${otherCount} cambios`, `${otherCount} changes`);
  const and = translate(" y ", " and ");
  const counts = [saleCount > 0 && sales, otherCount > 0 && others].filter(Boolean).join(and);
  const names = storeNames.join(and);
  const what = names ? translate(`${counts} de ${names}`, `${counts} of ${names}`) : counts;
  const isOneStore = new Set(changes.map(({ storeId }) => storeId)).size === 1;
  const opens = isOneStore
    ? translate("si esa tienda se abre aquí otra vez", "if that store is opened here again")
    : translate("si esas tiendas se abren aquí otra vez", "if those stores are opened here again");
  return changes.length === 1
    ? translate(
        `${what} está solo en este dispositivo. Solo sube ${opens}.`,
        `${what} is only on this device. It only goes up ${opens}.`,
      )
    : translate(
        `${what} están solo en este dispositivo. Solo suben ${opens}.`,
        `${what} are only on this device. They only go up ${opens}.`,
      );
}
