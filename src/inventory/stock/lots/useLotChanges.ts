import { useState } from "react";
import type { StockLotEntry } from "../../../goods/stock/stockLotBreakdown";
import type { StockLotValues } from "../../../goods/stock/stockLotEdits";

/** The functions that change lots. Both reject with a message for the person. */
export interface LotChanger {
  onSave: (entry: StockLotEntry, values: StockLotValues) => Promise<unknown>;
  onDelete: (entry: StockLotEntry) => Promise<unknown>;
}

/** A lot as it was when somebody began to correct or delete it. */
interface LotChange {
  kind: "edit" | "delete";
  entry: StockLotEntry;
}

/** Keeps which of a product's lots is being corrected or deleted, and carries that out. */
export function useLotChanges({ onSave, onDelete }: LotChanger) {
  const [begun, setBegun] = useState<LotChange>();
  const [isBusy, setIsBusy] = useState(false);
  const [fault, setFault] = useState("");
  const begin = (change?: LotChange) => {
    setBegun(change);
    setFault("");
  };
  const finish = async (change: Promise<unknown>, unknownFault: string) => {
    setIsBusy(true);
    setFault("");
    try {
      await change;
      setBegun(undefined);
    } catch (error) {
      setFault((error instanceof Error && error.message) || unknownFault);
    }
    setIsBusy(false);
  };
  return {
    edited: begun?.kind === "edit" ? begun.entry : undefined,
    deleted: begun?.kind === "delete" ? begun.entry : undefined,
    beginEdit: (entry: StockLotEntry) => begin({ kind: "edit", entry }),
    beginDeletion: (entry: StockLotEntry) => begin({ kind: "delete", entry }),
    close: () => begin(),
    save: (entry: StockLotEntry, values: StockLotValues) =>
      finish(onSave(entry, values), "No se pudo guardar el ingreso."),
    remove: (entry: StockLotEntry) => finish(onDelete(entry), "No se pudo eliminar el ingreso."),
    isBusy,
    fault,
  };
}

export type LotChanges = ReturnType<typeof useLotChanges>;
