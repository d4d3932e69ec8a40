import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getCloudTime } from "../../core/backend/cloudTime";
import { transactNow } from "../../core/backend/writeNow";
import { formatMoney, parseAmount } from "../../core/rules/money";
import { withoutDust } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import { toTimestampMs } from "../../core/rules/timestamps";
import { getTurnCash, TURN_COLLECTIONS, type TurnRecords } from "../../finance/drawer/turnCash";
import type { PosStores } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";
import { findOpenTurn, type ShiftRecord } from "./cashTurns";
import { explainRegisterError, getTimeAfter } from "./registerCloud";

export function openClosingDialog({ sale, shell }: PosStores): void {
  const { settings, actions } = shell.getState();
  if (settings.isOnline) sale.setState({ dialog: "close-turn" });
  else actions.showNotification("No se puede cerrar caja sin conexión", "error");
}

/** Notes what was counted beside what the drawer should have held. A turn is closed once, on whichever device. */
export async function closeCashTurn({ sale, shell: shellStore }: PosStores): Promise<void> {
  const shell = shellStore.getState();
  const { showNotification, onCloudRecordsWritten } = shell.actions;
  const { countedCash } = sale.getState();
  const turn = findOpenTurn(shell);
  if (!turn) return;
  if (!countedCash.trim()) return showNotification("Ingresa el efectivo real", "error");
  if (!shell.settings.isOnline) return showNotification("No se puede cerrar caja sin conexión", "error");

  const actualCash = parseAmount(countedCash);
  try {
    await shell.actions.onRecordNeededInCloud("shifts", turn);
    await readSalesOfOtherDevices(shell);
    const closed = await writeClose(turn, (known) => countTurn(known, actualCash, shellStore.getState().data));
    sale.setState({ dialog: null });
    onCloudRecordsWritten("shifts", [{ ...closed }]);
    const { difference = 0 } = closed;
    if (closed.actualCash !== actualCash) {
      showNotification(`Esta caja ya se cerró con ${formatMoney(closed.actualCash)} contados`, "warning");
    } else if (difference < 0) {
      showNotification(`Caja cerrada con descuadre negativo de ${formatMoney(difference)}`, "warning");
    } else showNotification("Caja cerrada exitosamente", "success");
  } catch (error) {
    showNotification(explainRegisterError(error, "No fue posible cerrar la caja. Intenta nuevamente."), "error");
  }
}

/**
 * Reads sales of other devices. Without them, the drawer would seem to hold too much, or a missing amount would go
 * unnoticed.
 */
async function readSalesOfOtherDevices({ actions }: PosShell): Promise<void> {
  const areRead = await awaitCloudWrite(() =>
    Promise.all(TURN_COLLECTIONS.map((name) => actions.onRefreshRecords(name))),
  );
  if (areRead.includes(false)) {
    throw new Error("No fue posible leer las ventas de tus otros dispositivos. Intenta nuevamente.");
  }
}

type Closing = Required<
  Pick<
    ShiftRecord,
    | "endTime"
    | "expectedCash"
    | "actualCash"
    | "difference"
    | "cashSales"
    | "cashAdvances"
    | "cashRefunds"
    | "cardSales"
  >
>;

function countTurn(turn: StoreRow, actualCash: number, records: TurnRecords): Closing {
  const { expectedCash, cashSales, cashAdvances, cashRefunds, otherSales: cardSales } = getTurnCash(turn, records);
  const endTime = getTimeAfter(toTimestampMs(turn.startTime) ?? 0);
  const difference = withoutDust(actualCash - expectedCash);
  return { endTime, expectedCash, actualCash, difference, cashSales, cashAdvances, cashRefunds, cardSales };
}

/** Closes the shift, and returns it as it was closed: by this count, or by an earlier one from elsewhere. */
function writeClose({ id }: StoreRow, count: (turn: StoreRow) => Closing): Promise<ShiftRecord> {
  const place = accountDoc("shifts", id);
  return transactNow(place, async (transaction) => {
    const turn = (await transaction.get(place)).data() as ShiftRecord | undefined;
    if (turn?.status === "closed") return turn;
    // Somebody may have closed the year's books, and this device may not know it yet.
    const change = { ...count({ ...turn, id }), status: "closed" as const, updatedAt: getCloudTime() };
    transaction.update(place, change);
    return { ...(turn as ShiftRecord), ...change };
  });
}
