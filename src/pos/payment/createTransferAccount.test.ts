import "fake-indexeddb/auto";
import { deleteApp } from "firebase/app";
import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { afterAll, afterEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { startBackend } from "../../../backend/startBackend";
import { withStore } from "../../../backend/testing/storeData";
import { createPosSaleStore } from "../sale/posSaleState";
import { createTestShell } from "../testing/posShell";
import { readRememberedTransferAccount } from "./transferAccountMemory";

const backend = await startBackend({ port: 0 });
vi.stubEnv("VITE_LOCAL_BACKEND_URL", backend.url);
const { firebaseApp } = await import("../../core/backend/firebaseApp");
const { backendAuth } = await import("../../core/backend/backendAuth");
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { createPosTransferAccount } = await import("./createTransferAccount");

const identity = JSON.stringify({ sub: "ana", email: "ana@quorvi.test", name: "Ana", email_verified: true });
const { user } = await signInWithCredential(backendAuth, GoogleAuthProvider.credential(identity));
setAccountDataOwner(user.uid);
await withStore(backend, user.uid, (account) => account.set("stores", "store", { name: "La Esquina" }));
afterAll(async () => {
  await deleteApp(firebaseApp);
  await backend.close();
});
afterEach(() => vi.restoreAllMocks());

const form = { name: " Nequi ", color: "azul", iconLabel: "bancol", openingBalance: "-5" };

async function create(changes: Partial<typeof form> = {}) {
  const said: string[] = [];
  const onCloudRecordsWritten = vi.fn();
  const sale = createPosSaleStore();
  const actions = { onCloudRecordsWritten, showNotification: (text: string) => said.push(text) };
  const shell = createStore(() => createTestShell({ actions }));
  const isCreated = await createPosTransferAccount({ sale, shell }, "transfer-1", { ...form, ...changes });
  const stored = await withStore(backend, user.uid, (account) => account.get("finances", "transfer-1"));
  return { isCreated, said, stored, chosen: sale.getState().financeWalletId, onCloudRecordsWritten };
}

test("an account can't be set up without a name, nor without a network", async () => {
  const refused = { isCreated: false, chosen: "", stored: undefined };
  expect(await create({ name: " " })).toMatchObject({ ...refused, said: ["Ponle un nombre a la cuenta."] });
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  expect(await create()).toMatchObject({ ...refused, said: ["No se pudo crear la cuenta de transferencia."] });
});

test("a new account is in the cloud, and receives this transfer", async () => {
  const { onCloudRecordsWritten, ...created } = await create({ name: "n".repeat(100) });
  const account = {
    storeId: "store",
    type: "payment_wallet",
    walletId: "transfer-1",
    walletName: "n".repeat(80),
    walletColor: "#1d4ed8",
    walletIconLabel: "BANC",
    openingBalance: 0,
    profileName: "Admin",
  };
  expect(created).toMatchObject({
    isCreated: true,
    said: ["Cuenta de transferencia creada."],
    stored: account,
    chosen: "transfer-1",
  });
  expect(onCloudRecordsWritten).toHaveBeenCalledWith("finances", [
    expect.objectContaining({ id: "transfer-1", ...account }),
  ]);
  expect(readRememberedTransferAccount("store")).toBe("transfer-1");
});
