import { useEffect, useEffectEvent, useRef, useState } from "react";
import { restaurantClient } from "../../../core/backend/backendClients";
import { readRefusal } from "../../../core/backend/refusals";
import { toFields } from "../../../core/rules/cloudValues";
import { asArray } from "../../../core/rules/text";
import type { ShowNotification } from "../../../ui/feedback/notification";
import { type AdministeredTable, readAdministeredTable } from "../../tables/tableRecord";

/** Sent with everything that the restaurant's settings ask of the cloud. */
export interface RestaurantAccount {
  ownerUid: string;
  storeId: string;
  profileId: string;
}

interface ShownTables {
  status: "loading" | "ready" | "error";
  tables: readonly AdministeredTable[];
}

export interface TableList extends ShownTables {
  /** After a fault, somebody is reading about that one: then this reading reports nothing itself. */
  load: (options?: { isQuiet?: boolean; isAfterFault?: boolean }) => Promise<void>;
  /**
   * Takes over the cloud's answer about some tables. A reading under way is older, and is dropped. If there was none
   * before, the other tables are still to be read.
   */
  change: (update?: (tables: readonly AdministeredTable[]) => readonly AdministeredTable[]) => void;
}

interface TablePlace {
  account: RestaurantAccount;
  isSaved: boolean;
  showNotification: ShowNotification;
}

export function useTableList({ account, isSaved, showNotification }: TablePlace): TableList {
  const [shown, setShown] = useState<ShownTables>({ status: isSaved ? "loading" : "ready", tables: [] });
  const latest = useRef(0);
  const isRead = useRef(false);

  const load: TableList["load"] = async ({ isAfterFault = false, isQuiet = isAfterFault } = {}) => {
    latest.current++;
    const reading = latest.current;
    setShown((before) => ({ ...before, status: "loading" }));
    try {
      const answer = toFields(await restaurantClient.restaurantAdminListTables({ ...account }));
      if (reading !== latest.current) return;
      isRead.current = true;
      setShown({ status: "ready", tables: asArray(answer.tables).map(readAdministeredTable) });
      if (!isQuiet) showNotification("Mesas actualizadas.");
    } catch (error) {
      if (reading !== latest.current) return;
      setShown((before) => ({ ...before, status: "error" }));
      if (!isAfterFault) showNotification(readRefusal(error) || "No fue posible consultar las mesas.", "error");
    }
  };

  const loadAtFirst = useEffectEvent(() => void (isSaved && load({ isQuiet: true })));
  useEffect(() => {
    loadAtFirst();
    return () => {
      latest.current++;
    };
  }, []);

  const change: TableList["change"] = (update = (tables) => tables) => {
    latest.current++;
    setShown(({ tables }) => ({ status: "ready", tables: update(tables) }));
    if (!isRead.current) void load({ isQuiet: true });
  };
  return { ...shown, load, change };
}
