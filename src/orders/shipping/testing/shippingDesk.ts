import type { StoreRow } from "../../../core/rules/storeRow";
import { createTestShell } from "../../../pos/testing/posShell";
import { createShippingDesk, type ShippingShell } from "../shippingDesk";

interface DeskChanges {
  data?: Partial<ShippingShell["data"]>;
  settings?: Partial<ShippingShell["settings"]>;
  actions?: Partial<ShippingShell["actions"]>;
}

/**
 * The desk of a store that is connected to 99Envios, and what it tells the application around it, which shows the changed
 * orders as the real one does.
 */
export function openTestDesk({ data, settings, actions }: DeskChanges = {}) {
  const written: [collection: string, record: StoreRow][] = [];
  const notices: string[] = [];
  const shell = createTestShell();
  const keep = (collection: string, records: readonly StoreRow[]) => {
    written.push(...records.map((record): [string, StoreRow] => [collection, record]));
    if (collection !== "orders") return;
    const change = (order: StoreRow) => ({ ...order, ...records.find(({ id }) => id === order.id) });
    desk.shell.setState(({ data: known }) => ({ data: { ...known, orders: known.orders.map(change) } }));
  };
  const desk = createShippingDesk({
    data: { ...shell.data, customers: [], autoShippingGuideRequest: null, ...data },
    settings: { ...shell.settings, isEnvios99Connected: true, ...settings },
    actions: {
      ...shell.actions,
      setConfirmDialog() {},
      onAutoShippingGuideRequestHandled() {},
      showNotification: (text) => notices.push(text),
      onCloudRecordsWritten: keep,
      onCloudRecordsReceived: keep,
      findOrder: (id) => desk.shell.getState().data.orders.find((order) => order.id === id),
      ...actions,
    },
  });
  return { desk, written, notices };
}
