import { useRef, useState } from "react";
import { restaurantClient } from "../../core/backend/backendClients";
import { readRefusal } from "../../core/backend/refusals";
import { parseNonNegative, toFields } from "../../core/rules/cloudValues";
import type { RestaurantHub } from "../settings/hub/restaurantHub";
import type { TableLayout } from "./tableLayout";
import type { AdministeredTable } from "./tableRecord";

/**
 * Moves tables at once, and one after the other in the cloud: of a table that moved on meanwhile only its last place is sent. Where
 * somebody else was quicker, theirs is shown.
 */
export function useTableLayouts({ account, tables: list, showNotification }: RestaurantHub) {
  const [moved, setMoved] = useState<Readonly<Record<string, TableLayout>>>({});
  const [isSaving, setSaving] = useState(false);
  const waiting = useRef(new Map<string, { layout: TableLayout; seenRevision: number }>());
  const isSending = useRef(false);
  /** The list learns of them only with the next drawing. */
  const savedRevisions = useRef(new Map<string, number>());

  const send = async (tableId: string, layout: TableLayout, seenRevision: number) => {
    const expectedRevision = Math.max(seenRevision, savedRevisions.current.get(tableId) ?? 0);
    const request = { ...account, tableId, expectedRevision, layout };
    const answer = toFields(await restaurantClient.restaurantAdminSaveTableLayout(request));
    const saved = { layout: toFields(answer.layout), layoutRevision: parseNonNegative(answer.layoutRevision) };
    savedRevisions.current.set(tableId, saved.layoutRevision);
    list.change((tables) => tables.map((table) => (table.id === tableId ? { ...table, ...saved } : table)));
  };

  async function sendAll(): Promise<void> {
    for (const [tableId, { layout, seenRevision }] of waiting.current) {
      waiting.current.delete(tableId);
      try {
        await send(tableId, layout, seenRevision);
      } catch (error) {
        waiting.current.delete(tableId);
        showNotification(readRefusal(error) || "No fue posible guardar la posición de la mesa.", "error");
        void list.load({ isAfterFault: true });
      }
      if (!waiting.current.has(tableId)) setMoved(({ [tableId]: _, ...others }) => others);
    }
  }

  return {
    /** The places where somebody has put tables here, by table, until the cloud has answered. */
    moved,
    isSaving,
    async save({ id, layoutRevision }: AdministeredTable, layout: TableLayout): Promise<void> {
      setMoved((before) => ({ ...before, [id]: layout }));
      waiting.current.set(id, { layout, seenRevision: layoutRevision });
      if (isSending.current) return;
      isSending.current = true;
      setSaving(true);
      await sendAll();
      isSending.current = false;
      setSaving(false);
    },
  };
}
