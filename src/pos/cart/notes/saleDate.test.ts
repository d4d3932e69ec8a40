import { deleteApp } from "firebase/app";
import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { afterAll, afterEach, beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { startBackend } from "../../../../backend/startBackend";
import { withStore } from "../../../../backend/testing/storeData";
import type { TeamProfile } from "../../../core/rules/profiles";
import type { AuthorizationLog } from "../../../customers/authorizations/authorizationLog";
import { toIsoDateText } from "../../../ui/controls/calendarDates";
import type { PosShell } from "../../sale/posShell";
import { createTestShell } from "../../testing/posShell";

const backend = await startBackend({ port: 0 });
vi.stubEnv("VITE_LOCAL_BACKEND_URL", backend.url);
const { firebaseApp } = await import("../../../core/backend/firebaseApp");
const { backendAuth } = await import("../../../core/backend/backendAuth");
const { setAccountDataOwner } = await import("../../../core/backend/accountDataOwner");
const { chooseSaleDate } = await import("./saleDate");

afterAll(async () => {
  await deleteApp(firebaseApp);
  await backend.close();
});
afterEach(() => void vi.restoreAllMocks());

const luz: TeamProfile = { id: "luz", storeId: "store", name: "Luz", role: "sales", permissions: [] };
let ownerUid = "";
let shopNumber = 0;

beforeEach(async () => {
  const email = `dates-${++shopNumber}@quorvi.test`;
  const person = GoogleAuthProvider.credential(
    JSON.stringify({ sub: email, email, name: "Ana", email_verified: true }),
  );
  ownerUid = (await signInWithCredential(backendAuth, person)).user.uid;
  setAccountDataOwner(ownerUid);
});

/** The shell of one device, which takes over what it writes to the cloud. */
function openTill(settings: Partial<PosShell["settings"]> = {}) {
  const told: string[] = [];
  const asked: string[] = [];
  const dates: string[] = [];
  const readAgain: string[] = [];
  const show = (records: readonly Partial<AuthorizationLog>[]) =>
    shell.setState(({ data }) => {
      const known = new Map(data.authorizationLogs.map((log) => [log.id, log]));
      for (const record of records) {
        const id = record.id ?? "";
        known.set(id, { ...known.get(id), ...record } as AuthorizationLog);
      }
      return { data: { ...data, authorizationLogs: [...known.values()] } };
    });
  const shell = createStore<PosShell>(() =>
    createTestShell({
      settings: { selectedProfile: luz, ...settings },
      actions: {
        showNotification: (text) => void told.push(text),
        onSetBackdatedSaleDate: (date) => void dates.push(date),
        onAuthorizationRequested: ({ dedupeKey }) => asked.push(dedupeKey),
        onCloudRecordsWritten: (_collection, records) => show(records),
        onRefreshRecords: (collection) => readAgain.push(collection),
      },
    }),
  );
  let count = 0;
  const choose = (date: string) => chooseSaleDate({ shell }, date, `request-${++count}`);
  return { told, asked, dates, readAgain, show, choose };
}

const decide = (id: string, change: object) =>
  withStore(backend, ownerUid, (store) =>
    store.set("authorization_logs", id, { ...store.get("authorization_logs", id), ...change }),
  );

test("a day that was allowed serves one sale, on whichever window it is used first", async () => {
  const till = openTill();
  expect(await till.choose("2026-03-01")).toBe(true);
  expect(till.asked).toEqual(["admin_authorization_requested:store:sale_date_change:request-1"]);
  await till.choose("2026-03-01");
  expect(till.told.splice(0)).toEqual([
    "Solicitud de cambio de fecha enviada al administrador.",
    "Ya existe una solicitud pendiente para esa fecha.",
  ]);

  await decide("request-1", { status: "approved" });
  const approved = [{ id: "request-1", status: "approved" as const }];
  till.show(approved);
  const otherWindow = openTill();
  otherWindow.show([{ ...approved[0], type: "sale_date_change", profileId: "luz", requestedDate: "2026-03-01" }]);
  // Another day was never asked for.
  await till.choose("2026-03-02");
  expect(till.dates).toEqual([]);
  await till.choose("2026-03-01");
  expect(till.dates).toEqual(["2026-03-01"]);
  expect(till.told.at(-1)).toBe("Fecha de venta 01 de mar de 2026 activada.");

  expect(await otherWindow.choose("2026-03-01")).toBe(false);
  expect(otherWindow).toMatchObject({
    dates: [],
    told: ["No se pudo consumir la autorizacion aprobada."],
    readAgain: ["authorization_logs"],
  });
  await till.choose("2026-03-01");
  expect(till.told.at(-1)).toBe("Solicitud de cambio de fecha enviada al administrador.");
});

test("whoever may change the date asks nobody, and a seller does, whatever else they may", async () => {
  const mayBackdate = { ...luz, permissions: ["sales_backdate"] };
  const till = openTill({ selectedProfile: mayBackdate });
  await till.choose("2024-02-29");
  expect(await till.choose("2024-2-9")).toBe(false);
  expect(till).toMatchObject({ dates: ["2024-02-29"], asked: [] });
  expect(till.told).toEqual([
    "Fecha de venta 29 de feb de 2024 activada.",
    "Selecciona una fecha valida para la venta.",
  ]);

  const seller = openTill({ selectedProfile: mayBackdate, sellerMode: true });
  await seller.choose("2024-02-29");
  expect(seller).toMatchObject({ dates: [], asked: [expect.stringContaining("sale_date_change")] });
});

test("no sale gets a day that is still to come: its money would be missing until then", async () => {
  const till = openTill({ selectedProfile: { ...luz, permissions: ["sales_backdate"] } });
  const [today, afterTomorrow] = [0, 2].map((days) => toIsoDateText(new Date(Date.now() + days * 86_400_000)));
  expect(await till.choose(afterTomorrow ?? "")).toBe(false);
  expect(await till.choose(today ?? "")).toBe(true);
  expect(till).toMatchObject({ dates: [today], told: [expect.stringMatching(/fecha futura/), expect.any(String)] });
});

test("without a network both are refused at once, and nothing is used up", async () => {
  const till = openTill();
  const request = { type: "sale_date_change", profileId: "luz", requestedDate: "2026-03-01" } as const;
  till.show([{ ...request, id: "allowed", status: "approved" }]);
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  expect([await till.choose("2026-03-01"), await till.choose("2026-03-02")]).toEqual([false, false]);
  expect(till.dates).toEqual([]);
  expect(till.told).toEqual([
    "No se pudo consumir la autorizacion aprobada.",
    "No se pudo enviar la solicitud de autorizacion.",
  ]);
});
