/*
 * Works out an account's money from its shipments and withdrawals, and handles withdrawal and
 * pickup requests. No balance is stored: readWallet adds it up anew at each reading, so a delivery
 * or cancellation changes it without further bookkeeping. Withdrawals and pickups are rows in
 * tables that all accounts share, written by add and filtered by email in listOwn. Pickups don't
 * affect the balance.
 */
import { randomUUID } from "node:crypto";
import { getColombianDay } from "../../../colombianDay";
import type { Draft, TableReader } from "../../../draft";
import { listShipments } from "../shipments";
import { formatPesos, formatTime, type PortalPage, type Visit, writeNotice, writeTable } from "./page";

/**
 * One line of the wallet. The sign carries the meaning: money for the account is positive, while
 * prices and withdrawals are negative, so a plain sum gives the balance.
 */
interface Movement {
  accountEmail: string;
  at: string;
  text: string;
  amount: number;
}

const WITHDRAWAL_TABLE = "carrier-withdrawals";
const PICKUP_TABLE = "carrier-pickups";

/**
 * Returns the account's own rows, newest first. The times are compared as text, so they must be
 * written in a form whose text order is also their time order, as ISO timestamps are.
 */
function listOwn<Row extends { accountEmail: string; at: string }>(
  reader: TableReader,
  table: string,
  email: string,
): Row[] {
  const rows = [...reader.rows<Row>(table)].map(([, row]) => row);
  return rows.filter((row) => row.accountEmail === email).sort((a, b) => b.at.localeCompare(a.at));
}

/**
 * Calculates the balance: what was collected at the buyers' doors, less the carriers' prices and what the account's
 * owner has withdrawn.
 */
export function readWallet(reader: TableReader, email: string): { balance: number; movements: Movement[] } {
  const ofShipments = listShipments(reader, email).flatMap((shipment): Movement[] => {
    const { state, isCollected, declaredValue, price, guideNumber, createdAt: at } = shipment;
    // A parcel paid at the door counts only once delivered: until then neither its collection nor
    // its price appears. Any other parcel costs its price from the moment the guide exists. With a
    // declared value of 80,000 and a price of 12,000, a delivered collection adds 68,000; without
    // collection the same parcel takes 12,000 off.
    if (state === "canceled" || (isCollected && state !== "delivered")) return [];
    // Both movements carry the time when the guide was created, not the time of delivery.
    const cost = { accountEmail: email, at, text: `Envío de la guía ${guideNumber}`, amount: -price };
    const text = `Recaudo de la guía ${guideNumber}`;
    return isCollected ? [{ accountEmail: email, at, text, amount: declaredValue }, cost] : [cost];
  });
  // Withdrawals come first, then the shipments' movements. Each part has its own order; they
  // aren't merged by date.
  const movements = [...listOwn<Movement>(reader, WITHDRAWAL_TABLE, email), ...ofShipments];
  return { balance: movements.reduce((sum, { amount }) => sum + amount, 0), movements };
}

function writeMovements(movements: Movement[], emptyText: string): string {
  const rows = movements.map(({ at, text, amount }) => [formatTime(at), text, formatPesos(amount)]);
  return writeTable(["Fecha", "Movimiento", "Valor"], rows, emptyText);
}

export const walletPage: PortalPage = {
  title: "Cartera",
  isForMembers: true,
  open({ database, email }) {
    const { balance, movements } = readWallet(database, email);
    const table = writeMovements(movements, "El recaudo de un envío aparece aquí cuando se entrega.");
    return { html: `<h1>Cartera</h1><p>Saldo <strong>${formatPesos(balance)}</strong></p>${table}` };
  },
};

export const withdrawalsPage: PortalPage = {
  title: "Retiros",
  isForMembers: true,
  async open(visit) {
    const { database, form, email } = visit;
    // A plain visit has no amount and skips this. An empty field becomes 0 and other unreadable
    // text NaN, both of which withdraw refuses. Waiting here lets the balance below include the
    // withdrawal.
    const notice = form.has("amount") ? await withdraw(visit, Number(form.get("amount"))) : "";
    const { balance } = readWallet(database, email);
    // The balance can be negative, since parcels without collection are charged at once. The form
    // then shows 0 as the limit, and its minimum of 1 keeps the browser from sending any amount.
    const most = Math.max(0, balance);
    const html = `
      <h1>Retiros</h1>
      ${notice}
      <form class="card padded inline">
        <label>Valor, hasta ${formatPesos(most)}
          <input name="amount" type="number" inputmode="numeric" min="1" max="${most}" required></label>
        <button class="main-action">Retirar</button>
      </form>
      ${writeMovements(listOwn(database, WITHDRAWAL_TABLE, email), "Todavía no has retirado dinero.")}`;
    return { html };
  },
};

function withdraw({ database, email }: Visit, amount: number): Promise<string> {
  return database.change((draft) => {
    // Read from the draft, so that the check and the new row belong to the same change. The
    // balance on the page may be out of date by now.
    const { balance } = readWallet(draft, email);
    // Written as a negation so that NaN is refused, too: NaN <= 0 would be false and let it
    // through. Withdrawing exactly the balance is allowed.
    if (!(amount > 0) || amount > balance) return writeNotice("Ese valor es mayor que tu saldo disponible.");
    // Stored as a negative amount, ready for the sum in readWallet: 50,000 taken from 68,000
    // leaves 18,000.
    add(draft, WITHDRAWAL_TABLE, email, { text: "Retiro a tu cuenta bancaria", amount: -amount });
    return writeNotice(`Retiraste ${formatPesos(amount)}.`, "good");
  });
}

/**
 * The random key keeps two equal requests apart as two rows. The owner and the time come after the
 * spread, so a row can't replace them.
 */
function add(draft: Draft, table: string, accountEmail: string, row: object): void {
  draft.set(table, randomUUID(), { ...row, accountEmail, at: draft.now });
}

interface Pickup {
  accountEmail: string;
  at: string;
  address: string;
  day: string;
}

export const pickupPage: PortalPage = {
  title: "Recolección",
  isForMembers: true,
  async open({ database, form, email }) {
    const [address, day] = [(form.get("address") ?? "").trim(), form.get("day") ?? ""];
    const today = getColombianDay();
    // Days in the form of a date input, such as 2026-03-09, compare correctly as text. Today is
    // allowed. On a first visit both fields are empty, so nothing is stored.
    const isAsked = address !== "" && day >= today;
    if (isAsked) await database.change((draft) => add(draft, PICKUP_TABLE, email, { address, day }));
    const rows = listOwn<Pickup>(database, PICKUP_TABLE, email).map((pickup) => [pickup.day, pickup.address]);
    const html = `
      <h1>Recolección</h1>
      ${isAsked ? writeNotice("Recolección programada.", "good") : writeNotice(day && "Elige un día desde hoy.")}
      <form class="card padded inline">
        <label>Dirección <input name="address" autocomplete="street-address" maxlength="120" required></label>
        <label>Día <input name="day" type="date" min="${today}" value="${today}" required></label>
        <button class="main-action">Programar</button>
      </form>
      ${writeTable(["Día", "Dirección"], rows, "No hay recolecciones programadas.")}`;
    return { html };
  },
};
