import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { useNotices } from "../services/notices";
import type { TabId } from "../settings/tabIds";
import { useCollections } from "../state/collections";
import { useNavigation } from "../state/navigation";
import { useSession } from "../state/session";
import { handleAppTabSelect } from "./selectTab";

const restaurant = { businessType: "restaurant", restaurant: { enabled: true } };
const openWindow = vi.fn();

beforeEach(() => {
  vi.stubGlobal("open", openWindow.mockReset().mockReturnValue({ opener: window }));
  useNotices.setState({ notification: null });
  useNavigation.setState({ activeTab: "orders", hasUserNavigated: false, administrationReturns: 0 });
});
afterEach(() => vi.unstubAllGlobals());

function signIn(role: "master" | "seller", settings: Partial<StoreRecord> = {}): void {
  useCollections.setState({ stores: [{ id: "s1", name: "La Esquina", ...settings }] });
  const selectedProfile = { id: "p1", name: "Ana", storeId: "s1", role, isOwner: role === "master" };
  useSession.setState({ activeStoreId: "s1", selectedProfile });
}

test.each<{
  who: string;
  role: "master" | "seller";
  settings?: Partial<StoreRecord>;
  tab: TabId;
  notice?: string;
  opens: TabId;
}>([
  { who: "an administrator", role: "master", tab: "finances", opens: "finances" },
  {
    who: "an administrator without the module",
    role: "master",
    tab: "imports",
    notice: "Activa Importaciones desde Administracion > Modulos para usar este modulo.",
    opens: "orders",
  },
  {
    who: "a seller",
    role: "seller",
    tab: "inventory",
    notice: "El perfil Vendedor solo puede usar Carrito y Catalogo. Pídeselo a un administrador.",
    opens: "pos",
  },
  {
    who: "a waiter",
    role: "seller",
    settings: restaurant,
    tab: "finances",
    notice:
      'El perfil Mesero solo puede usar Tomar pedido y Menú digital. Pídeselo a un administrador, o a quien tenga el permiso "Ver finanzas".',
    opens: "pos",
  },
  {
    who: "a seller",
    role: "seller",
    settings: { internalChatEnabled: true },
    tab: "internalChat",
    opens: "internalChat",
  },
  {
    who: "a seller whose store has switched it off",
    role: "seller",
    tab: "internalChat",
    notice: "Activa Chats internos desde Administracion > Modulos para usar este modulo. Lo hace un administrador.",
    opens: "pos",
  },
  { who: "a seller who needs help", role: "seller", tab: "support", opens: "support" },
  {
    who: "a seller whose store has no catalog",
    role: "seller",
    tab: "catalog",
    notice: "El catalogo publico de esta tienda no esta habilitado.",
    opens: "orders",
  },
])("$who who chooses $tab is on $opens", ({ role, settings, tab, notice, opens }) => {
  signIn(role, settings);
  handleAppTabSelect(tab);
  expect(useNavigation.getState().activeTab).toBe(opens);
  expect(useNotices.getState().notification?.msg).toBe(notice);
  expect(openWindow).not.toHaveBeenCalled();
});

test("a seller's catalog opens as buyers see it, beside the application and without a hold on it", () => {
  signIn("seller", { catalogEnabled: true, catalogPublishedAt: "2026-03-05T15:00:00.000Z" });
  handleAppTabSelect("catalog");
  expect(openWindow).toHaveBeenCalledWith("https://la-esquina.quorvi.localhost/", "_blank");
  expect(openWindow.mock.results[0]?.value).toEqual({ opener: null });
  expect(useNavigation.getState().activeTab).toBe("orders");
});

test("a seller's catalog that was never published isn't that of another store with its name", () => {
  signIn("seller", { catalogEnabled: true });
  handleAppTabSelect("catalog");
  const address = expect.stringMatching(/^https:\/\/quorvi\.localhost\/catalogo\/la-esquina-.*_s1$/);
  expect(openWindow).toHaveBeenCalledWith(address, "_blank");
});

test("administration chosen again returns to its list of options", () => {
  signIn("master");
  handleAppTabSelect("admin");
  expect(useNavigation.getState().administrationReturns).toBe(0);
  handleAppTabSelect("admin");
  expect(useNavigation.getState()).toMatchObject({ administrationReturns: 1, hasUserNavigated: true });
});
