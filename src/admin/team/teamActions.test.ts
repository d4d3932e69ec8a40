import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { switchesOf } from "../../../backend/testing/switches";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { listHeldPermissions } from "../../core/rules/permissions";
import type { TeamProfile } from "../../core/rules/profiles";
import { openTestShop } from "../../local-first/testing/openTestShop";
import type { ProfileNews } from "./teamActions";

const { backend, session, cloud } = await openTestShop();
const { createTeamActions } = await import("./teamActions");
setAccountDataOwner(session.ownerUid);
vi.mock("./profileCredential", async (load) => ({
  ...(await load<object>()),
  hashCredential: async (credential: string) => `hash of ${credential}`,
}));

const ana: TeamProfile = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true, pinHash: "h" };
const eva: TeamProfile = { id: "eva", storeId: "s1", name: "Eva", role: "master", pinHash: "h", securityMode: "pin4" };
const luis: TeamProfile = { ...eva, id: "luis", name: "Luis", role: "sales", permissions: ["orders", "finances"] };

const told: string[] = [];
const asked: string[] = [];
const saved: ProfileNews[] = [];
let isConfirmed = true;
beforeEach(async () => {
  told.length = asked.length = saved.length = 0;
  isConfirmed = true;
  await cloud((documents) => {
    documents.set("stores", "s1", { name: "El Faro" });
    for (const { id, ...profile } of [ana, eva, luis]) documents.set("profiles", id, { ...profile });
  });
});

const readCloud = (id: string) => cloud((documents) => documents.get("profiles", id));
const corner = { id: "s1", name: "La Esquina" };
const openTeam = ({
  store = {},
  editor = ana,
  profiles = [ana, eva, luis],
  branches = [] as StoreRecord[],
  saveCashierMode = undefined as (() => Promise<void>) | undefined,
} = {}) =>
  createTeamActions({
    saveCashierMode,
    store: { ...corner, cashierMode: true, ...store },
    accountStores: [...branches, corner],
    editor,
    profiles,
    onEditProfile: ({ name }) => told.push(`edit ${name}`),
    onProfileSaved: (profile) => saved.push(profile),
    onProfileRemoved: (id) => told.push(`removed ${id}`),
    showNotification: (message, _type, action) => told.push(action ? `${message} [${action.label}]` : message),
    setConfirmDialog: ({ msg, action, cancelAction }) => {
      asked.push(`${msg}`);
      return isConfirmed ? action?.() : cancelAction?.();
    },
  });
const draftOf = ({ name, role, permissions = [] }: TeamProfile) => ({ name, role, permissions, photo: "" });
const rosa = { name: "rosa", role: "sales", permissions: ["orders", "stores_manage_all"], photo: "" } as const;
const newRosa = { ...rosa, permissions: [...rosa.permissions] };

test("a profile that is sent twice is there once, and may work in all stores once the cloud has said so", async () => {
  const { createTeamProfile } = openTeam();
  for (let attempt = 0; attempt < 2; attempt++) expect(await createTeamProfile("rosa", newRosa, "2468")).toBe(true);
  expect(await readCloud("rosa")).toMatchObject({
    storeId: "s1",
    name: "Rosa",
    role: "sales",
    pinHash: "hash of 2468",
    securityMode: "pin4",
    permissions: ["orders", "stores_manage_all"],
  });
  expect(saved.at(-1)?.permissions).toEqual(["orders", "stores_manage_all"]);
  expect(told).toEqual(["Perfil creado exitosamente", "Perfil creado exitosamente"]);
});

test.each([
  { trouble: "a PIN of the wrong form", pin: "24", says: ["La clave debe cumplir: PIN de 4 numeros"] },
  {
    trouble: "cashiers that the store doesn't have",
    store: { cashierMode: false },
    says: ["Activa primero el modo cajeros para crear perfiles de caja."],
  },
  {
    trouble: "an administrator without a PIN",
    editor: { ...ana, pinHash: "" },
    says: ["edit Ana", "Primero asigna un PIN a tu perfil administrador para crear otros perfiles."],
  },
  {
    trouble: "a branch that nobody could administer any more",
    editor: { id: "admin-ana", storeId: "s1", name: "Ana", role: "master" as const },
    profiles: [],
    says: [
      "Primero crea un perfil administrador, con todos sus permisos: sin él nadie podría administrar este negocio.",
    ],
  },
  { trouble: "no network", isOnline: false, says: ["No se pudo crear el perfil"] },
])("with $trouble nobody is added", async ({ pin = "2468", says, isOnline = true, ...team }) => {
  const { store, editor = ana, profiles = [editor] } = team;
  vi.stubGlobal("navigator", { ...navigator, onLine: isOnline });
  expect(await openTeam({ store, editor, profiles }).createTeamProfile("nobody", newRosa, pin)).toBe(false);
  vi.unstubAllGlobals();
  expect([told, saved, await readCloud("nobody")]).toEqual([says, [], undefined]);
});

test("a store's first cashier is added once somebody has agreed to what changes for them too", async () => {
  const saveCashierMode = vi.fn(async () => {});
  const { createTeamProfile } = openTeam({ store: { cashierMode: false }, saveCashierMode });
  expect(await createTeamProfile("first", newRosa, "24")).toBe(false);
  expect(asked).toEqual([]);
  isConfirmed = false;
  expect(await createTeamProfile("first", newRosa, "2468")).toBe(false);
  expect(asked).toEqual([expect.stringContaining("quien cobra abre caja antes de vender: también tú.")]);
  expect([saved, await readCloud("first"), saveCashierMode.mock.calls]).toEqual([[], undefined, []]);
  isConfirmed = true;
  expect(await createTeamProfile("first", newRosa, "2468")).toBe(true);
  expect(await readCloud("first")).toMatchObject({ name: "Rosa", role: "sales" });
  expect(saveCashierMode).toHaveBeenCalledOnce();
});

test("who is renamed keeps PIN, rotation and rights, also without a list of them", async () => {
  const draft = { ...draftOf(eva), permissions: listHeldPermissions(eva), name: "eva maría" };
  expect(await openTeam().updateTeamProfile(eva, draft, "")).toBe(true);
  const { id: _, ...before } = eva;
  expect(await readCloud("eva")).toEqual({ ...before, name: "Eva María", updatedAt: expect.any(String) });

  expect(await openTeam().updateTeamProfile(eva, { ...draft, permissions: ["orders"] }, "")).toBe(true);
  expect(await readCloud("eva")).toMatchObject({ permissions: ["orders"] });
});

test("a new name takes back no right that another device has given meanwhile", async () => {
  await cloud((documents) => documents.update("profiles", "luis", { permissions: ["inventory_edit"] }));
  expect(await openTeam().updateTeamProfile(luis, { ...draftOf(luis), name: "lucho" }, "")).toBe(true);
  expect(await readCloud("luis")).toMatchObject({ name: "Lucho", permissions: ["inventory_edit"] });
});

test("two administrators who change somebody's rights at once both have their way, and a former role doesn't return", async () => {
  await cloud((documents) => documents.update("profiles", "luis", { role: "seller", permissions: ["orders"] }));
  const draft = { ...draftOf(luis), permissions: ["finances", "inventory_edit"] };
  expect(await openTeam().updateTeamProfile(luis, draft, "")).toBe(true);
  expect(await readCloud("luis")).toMatchObject({ role: "seller", permissions: ["inventory_edit"] });
  expect(saved.at(-1)).toMatchObject({ permissions: ["inventory_edit"] });
});

test("a store that asks for passwords by now gets one with the next change", async () => {
  const { updateTeamProfile } = openTeam({ store: { profileSecurityMode: "password" } });
  expect(await updateTeamProfile(luis, draftOf(luis), "")).toBe(false);
  expect(told).toEqual(["La clave debe cumplir: Contrasena segura"]);
  expect(await updateTeamProfile(luis, draftOf(luis), "Almojabana1!")).toBe(true);
  const { credentialUpdatedAt, updatedAt, ...stored } = (await readCloud("luis")) ?? {};
  expect(stored).toMatchObject({ pinHash: "hash of Almojabana1!", securityMode: "password" });
  expect(credentialUpdatedAt).toBe(updatedAt);
});

const north = { id: "s2", name: "Panadería Norte" };
const cafe = { id: "s3", name: "Café Central" };

test.each([
  {
    who: "an administrator with other stores reads that they go on with the old one",
    branches: [north, { id: "s4", name: "Vieja", archived: true }, cafe],
    profile: eva,
    says: "PIN actualizado. Vale solo en La Esquina: si perdiste un dispositivo, cámbialo también en Panadería Norte y Café Central. [Entendido]",
  },
  { who: "a cashier has no others", branches: [north], profile: luis, says: "Perfil actualizado" },
  { who: "an administrator without others", branches: [], profile: eva, says: "Perfil actualizado" },
])("with a new PIN, $who", async ({ branches, profile, says }) => {
  const draft = { ...draftOf(profile), permissions: listHeldPermissions(profile) };
  expect(await openTeam({ branches }).updateTeamProfile(profile, draft, "1357")).toBe(true);
  expect(told).toEqual([says]);
});

/** In her own store and in the branch. */
async function openNancysDrawers() {
  const nancy: TeamProfile = { ...luis, id: "nancy", name: "Nancy", permissions: ["orders", "stores_manage_all"] };
  const [startTime, updatedAt] = ["2026-03-05T08:00:00.000Z", "2026-03-05T09:00:00.000Z"];
  await cloud((documents) => {
    documents.set("profiles", nancy.id, { ...nancy });
    for (const storeId of ["s1", "s2"]) {
      const turn = { storeId, profileId: nancy.id, status: "open", startTime, baseAmount: 20_000 };
      documents.set("shifts", `t-${storeId}`, turn);
    }
    const sale = { storeId: "s2", shiftId: "t-s2", paymentMethod: "Efectivo", total: 12_000, updatedAt };
    documents.set("sales", "v1", sale);
    // She has given back what a colleague had sold.
    const returned = { status: "canceled", canceledAt: updatedAt, canceledShiftId: "t-s2" };
    documents.set("sales", "v2", { ...sale, ...returned, shiftId: "of-luis", total: 500 });
    // And paid a supplier.
    const flour = { storeId: "s2", shiftId: "t-s2", type: "expense", walletId: "cash", amount: 1_500, updatedAt };
    documents.set("finances", "flour", flour);
  });
  return nancy;
}
const BRANCH_DRAWER = "Nancy tiene una caja abierta en Panadería Norte con $ 30.000.";
const OWN_DRAWER = "Nancy tiene una caja abierta en La Esquina con $ 20.000.";

test.each([
  {
    what: "all stores",
    change: { permissions: ["orders"] },
    asks: [`${BRANCH_DRAWER} Después no podrá cerrarla.`],
  },
  { what: "another right", change: { permissions: ["stores_manage_all"] }, asks: [] },
  {
    what: "the till",
    change: { role: "seller" as const },
    asks: [`${OWN_DRAWER} ${BRANCH_DRAWER} Después no podrá cerrarlas.`],
  },
])("who loses the right to $what is asked about: $asks", async ({ change, asks }) => {
  const nancy = await openNancysDrawers();
  const save = () => {
    const draft = { ...draftOf(nancy), ...change };
    return openTeam({ branches: [north], profiles: [ana, eva, nancy] }).updateTeamProfile(nancy, draft, "");
  };
  isConfirmed = false;
  expect(await save()).toBe(asks.length === 0);
  expect(asked.map((text) => text.replaceAll("\u00a0", " "))).toEqual(asks);
  isConfirmed = true;
  expect(await save()).toBe(true);
  expect(await readCloud("nancy")).toMatchObject(change);
});

test("before a profile is deleted, the drawers are named that nobody can close then", async () => {
  await openTeam({ branches: [north] }).deleteTeamProfile(await openNancysDrawers());
  expect(asked[0]?.replaceAll("\u00a0", " ")).toContain(`${OWN_DRAWER} ${BRANCH_DRAWER} Después no podrá cerrarlas.`);
  await expect.poll(() => told).toContain("Perfil eliminado");
  expect(await readCloud("nancy")).toBeUndefined();
});

test("a profile that is deleted leaves the team", async () => {
  openTeam().deleteTeamProfile(luis);
  await expect.poll(() => told).toEqual(["removed luis", "Perfil eliminado"]);
  expect(await readCloud("luis")).toBeUndefined();
});

test("when a profile is saved but not let into all stores, this device has the PIN that the cloud has", async () => {
  await switchesOf(backend).failNextCall({ functionName: "accountStoreSetMembership", status: "INTERNAL" });
  const draft = { ...draftOf(luis), permissions: ["orders", "stores_manage_all"] };
  expect(await openTeam().updateTeamProfile(luis, draft, "1357")).toBe(false);
  expect(told).toEqual(["No se pudo actualizar el perfil"]);
  const { pinHash, permissions } = (await readCloud("luis")) ?? {};
  expect(saved).toMatchObject([{ id: "luis", pinHash, permissions }]);
});

test("whoever works in all stores has that right in each moment while their others change", async () => {
  const everywhere = { ...luis, permissions: ["orders", "stores_manage_all"] };
  await cloud((documents) => documents.update("profiles", "luis", { permissions: everywhere.permissions }));
  const draft = { ...draftOf(luis), permissions: ["orders", "finances", "stores_manage_all"] };
  expect(await openTeam().updateTeamProfile(everywhere, draft, "")).toBe(true);
  expect(saved.map(({ permissions }) => permissions?.includes("stores_manage_all"))).toEqual([true, true]);
});

test("a PIN that couldn't be saved doesn't change later, when nobody expects it", async () => {
  const { dropConnections, restoreConnections } = switchesOf(backend);
  await dropConnections();
  expect(await openTeam().updateTeamProfile(luis, draftOf(luis), "1357")).toBe(false);
  expect(told).toEqual(["No se pudo actualizar el perfil"]);
  await restoreConnections();
  // If the earlier PIN were still sent, it would arrive before this change.
  expect(await openTeam().updateTeamProfile(eva, draftOf(eva), "1357")).toBe(true);
  expect(await readCloud("luis")).toMatchObject({ pinHash: "h" });
});
