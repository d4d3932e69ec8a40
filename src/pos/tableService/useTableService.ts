import { useEffect, useRef, useState } from "react";
import { describeFailure } from "../../core/backend/refusals";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import type { StaffTable, TableCall, TableList, TableOrder } from "./tableService";

const noTables: readonly StaffTable[] = [];
const countGuests = (table: StaffTable | undefined) => String(Math.max(1, table?.declaredGuestCount ?? 1));

/** The restaurant's tables as its waiters work with them: the one that is being served, and what is done there. */
export function useTableService(view: "order" | "manage", onClose: () => void) {
  const { sale } = usePosStores();
  const { tableService, showNotification } = usePosShell(({ actions }) => actions);
  const list = usePosSale(({ staffTables }) => staffTables);
  const tableId = usePosSale(({ serviceTableId }) => serviceTableId);
  /** True while the tables are read. Known ones can be chosen meanwhile, and tickets sent. */
  const [isReading, setIsReading] = useState(false);
  const [isChanging, setIsChanging] = useState(false);
  const isOpen = useRef(false);
  const tables = list?.tables ?? noTables;
  /**
   * The first table may be looked at unasked, but a ticket needs one that somebody has chosen: other guests sit at the
   * first.
   */
  const first = view === "manage" || tables.length === 1 ? tables[0] : undefined;
  const table = tables.find(({ id }) => id === tableId) ?? first;
  /** The typed number of guests. Until there is one, the known number counts. */
  const [typedGuests, setGuestCount] = useState<string>();

  const fail = (error: unknown, usual: string) => showNotification(describeFailure(error, usual), "error");

  function select(id: string): void {
    sale.setState({ serviceTableId: id });
    setGuestCount(undefined);
  }

  /** The table that is being served stays the one, as long as the list has it. */
  function show(staffTables: TableList): void {
    sale.setState({ staffTables });
    const { serviceTableId } = sale.getState();
    if (!staffTables.tables.some(({ id }) => id === serviceTableId)) select("");
  }

  async function load(): Promise<void> {
    if (isReading || isChanging) return;
    setIsReading(true);
    try {
      const read = await tableService.listTables();
      show(read);
      const notice = describeCopy(read.copy, view);
      if (notice && isOpen.current) showNotification(notice);
    } catch (error) {
      if (!isOpen.current) return;
      fail(error, "No fue posible consultar las mesas.");
      onClose();
    } finally {
      setIsReading(false);
    }
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as the window opens
  useEffect(() => {
    isOpen.current = true;
    void load();
    return () => {
      isOpen.current = false;
    };
  }, []);

  /** Does something at a table, and shows how the tables are then. */
  async function change(act: () => Promise<string>, usual: string): Promise<boolean> {
    if (isChanging) return false;
    setIsChanging(true);
    try {
      const notice = await act();
      const read = await tableService.listTables().catch(() => undefined);
      if (read) show(read);
      showNotification(notice);
      return true;
    } catch (error) {
      fail(error, usual);
      return false;
    } finally {
      setIsChanging(false);
    }
  }

  return {
    list,
    tables,
    table,
    isReading,
    isChanging,
    guestCount: typedGuests ?? countGuests(table),
    setGuestCount,
    select,
    load,

    transfer: (targetProfileId: string) =>
      change(async () => {
        const { name } = await tableService.transferTable(table?.id ?? "", targetProfileId);
        return `Mesa transferida a ${name || "otro mesero"}.`;
      }, "No fue posible transferir la mesa."),

    relocate: (targetId: string, action: "move" | "merge") =>
      change(async () => {
        await tableService.relocateTable(table?.id ?? "", targetId, action);
        if (action === "merge") return "Mesa unida a la cuenta activa.";
        sale.setState({ serviceTableId: targetId });
        const isOwn = tables.some(({ id, accountId }) => id === targetId && accountId !== "");
        return isOwn ? `${table?.name} quedó libre.` : "Cuenta trasladada a la nueva mesa.";
      }, "No fue posible reorganizar las mesas."),

    async correct(order: TableOrder, { lineId, quantity }: { lineId: string; quantity: number }, typedReason: string) {
      const reason = typedReason.trim();
      if (!reason) {
        showNotification("Escribe el motivo de la corrección.", "error");
        return false;
      }
      return change(async () => {
        await tableService.correctOrder({ orderId: order.id, lineId, quantity, reason });
        return quantity === 0
          ? "Producto retirado y existencias restauradas."
          : "Cantidad corregida y existencias ajustadas.";
      }, "No fue posible corregir el producto.");
    },

    settleCall: ({ id }: TableCall) =>
      change(async () => {
        await tableService.settleCall(id);
        return "Solicitud de mesa atendida.";
      }, "No fue posible marcar la solicitud como atendida."),

    serve: (order: TableOrder) =>
      change(async () => {
        await tableService.markServed(order.id);
        return `Orden ${order.orderNumber} entregada a la mesa.`;
      }, "No fue posible marcar la orden como entregada."),
  };
}

export type TableServiceState = ReturnType<typeof useTableService>;

function describeCopy(copy: TableList["copy"], view: "order" | "manage"): string {
  if (!copy) return "";
  if (copy === "stale") return "Usando mesas guardadas. Confirma la disponibilidad al reconectar.";
  return view === "manage"
    ? "Consulta local: conecta el dispositivo para ejecutar acciones sobre la mesa."
    : "Modo offline: la comanda quedará pendiente de sincronización.";
}
