import { useRef, useState } from "react";
import { restaurantClient } from "../../core/backend/backendClients";
import { readRefusal } from "../../core/backend/refusals";
import { hasSameContent } from "../../core/rules/fingerprint";
import type { ShowNotification } from "../../ui/feedback/notification";
import { createActionId } from "../operations/ownActions";
import { awaitAnswer } from "../operations/shellServices";
import type { RestaurantAccount, TableList } from "../settings/hub/useTableList";
import { type AdministeredTable, compareTables, readAdministeredTable } from "./tableRecord";

/** A table as somebody fills it in. */
export interface TableForm {
  tableCode: string;
  label: string;
  diningRoomId: string;
  capacity: number;
}

export const emptyTableForm: TableForm = { tableCode: "", label: "", diningRoomId: "", capacity: 4 };

interface TablePlace {
  account: RestaurantAccount;
  catalogId: string;
  list: TableList;
  showNotification: ShowNotification;
}

/** Actions for tables, which reach the cloud at once. If one fails, the person is told and the result is undefined. */
export function useTableActions({ account, catalogId, list, showNotification }: TablePlace) {
  const [switchedId, setSwitchedId] = useState("");
  const isSwitching = useRef(false);
  const unsure = useRef<{ form: TableForm; actionId: string }>(undefined);

  const showTable = (table: AdministeredTable) =>
    list.change((tables) => [...tables.filter(({ id }) => id !== table.id), table].sort(compareTables));

  const tryTo = async <Answer>(
    act: () => Promise<Answer>,
    fault: string,
    { isSentAgain = false } = {},
  ): Promise<Answer | undefined> => {
    try {
      return await act();
    } catch (error) {
      const refusal = readRefusal(error);
      showNotification(refusal || fault, "error");
      // Another device was quicker, or only the answer was lost. Reading the list again keeps people from printing a
      // code that no longer works.
      if (refusal || !isSentAgain) void list.load({ isAfterFault: true });
      return undefined;
    }
  };

  /** Saves only the changed fields: another device may have changed the rest. */
  const saveChanges = async ({ tableCode }: AdministeredTable, changes: Partial<TableForm & { active: boolean }>) => {
    const request = { ...account, catalogId, tableCode, ...changes };
    const table = readAdministeredTable(await awaitAnswer(restaurantClient.restaurantAdminSaveTable(request)));
    showTable(table);
    return table;
  };

  return {
    /** The one that is being paused or enabled. */
    switchedId,

    /** Creates a table. The same form is the same table, even if the answer to the first attempt was lost. */
    create(form: TableForm): Promise<AdministeredTable | undefined> {
      const send = async () => {
        const { current } = unsure;
        const actionId = current && hasSameContent(current.form, form) ? current.actionId : createActionId("table");
        unsure.current = { form, actionId };
        const tableCode = form.tableCode.trim();
        const fields = { ...form, tableCode, label: form.label.trim() || `Mesa ${tableCode}`, active: true };
        const request = { ...account, catalogId, ...fields, isNew: true, actionId };
        const table = readAdministeredTable(await awaitAnswer(restaurantClient.restaurantAdminSaveTable(request)));
        unsure.current = undefined;
        showTable(table);
        showNotification("Mesa creada y QR listo.");
        return table;
      };
      // If the list were read again, the table that this request made could look like another one.
      return tryTo(send, "No fue posible guardar la mesa.", { isSentAgain: true });
    },

    async setActive(table: AdministeredTable, active: boolean): Promise<void> {
      if (isSwitching.current) return;
      isSwitching.current = true;
      setSwitchedId(table.id);
      list.change();
      await tryTo(async () => {
        await saveChanges(table, { active });
        showNotification(active ? "Mesa habilitada." : "Mesa pausada.");
      }, "No fue posible cambiar la mesa.");
      isSwitching.current = false;
      setSwitchedId("");
    },

    edit: (table: AdministeredTable, changes: Partial<TableForm>) =>
      tryTo(async () => {
        const changed = await saveChanges(table, changes);
        showNotification("Mesa guardada.");
        return changed;
      }, "No fue posible guardar la mesa."),

    /** Whatever was printed for it opens nothing from then on. */
    replaceAccess: (table: AdministeredTable) =>
      tryTo(async () => {
        const request = { ...account, tableId: table.id };
        const access = await awaitAnswer(restaurantClient.restaurantAdminRotateTableAccess<object>(request));
        const renewed = readAdministeredTable({ ...table, ...access });
        showTable(renewed);
        showNotification("QR reemplazado. El anterior dejó de funcionar.");
        return renewed;
      }, "No fue posible reemplazar el QR."),
  };
}

export type TableActions = ReturnType<typeof useTableActions>;
