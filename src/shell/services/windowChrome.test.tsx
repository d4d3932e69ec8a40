import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { QuorviLanguageProvider } from "../../core/preferences/QuorviLanguageProvider";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { GlobalConfirmDialog } from "../../ui/feedback/GlobalConfirmDialog";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { useCollections } from "../state/collections";
import { useNavigation } from "../state/navigation";
import { type AuthUser, useSession } from "../state/session";
import { setConfirmDialog, setNotification, showNotification, useNotices } from "./notices";
import { useEscapeKey, useWindowTitle } from "./windowChrome";

const show = prepareTestPage();

beforeEach(() => {
  localStorage.clear();
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  useSession.setState({ authUser: { uid: "ana" } as AuthUser, activeStoreId: "faro" });
});

function Shell({ isStoreSwitchOpen, closeStoreSwitch }: { isStoreSwitchOpen: boolean; closeStoreSwitch: () => void }) {
  useEscapeKey();
  const notices = useNotices();
  return (
    <>
      <GlobalConfirmDialog {...notices} setConfirmDialog={setConfirmDialog} setNotification={setNotification} />
      <QuorviModal isOpen={isStoreSwitchOpen} onClose={closeStoreSwitch} title="Cambiar tienda" />
    </>
  );
}

test("each press of Escape closes one thing: the question, the banner, the dialog, the side menu", () => {
  let isStoreSwitchOpen = true;
  const draw = () =>
    show(
      <QuorviLanguageProvider>
        <Shell
          isStoreSwitchOpen={isStoreSwitchOpen}
          closeStoreSwitch={() => {
            isStoreSwitchOpen = false;
          }}
        />
      </QuorviLanguageProvider>,
    );
  useNavigation.setState({ isMobileMenuOpen: true });
  draw();
  act(() => {
    showNotification("Perfil bloqueado.");
    setConfirmDialog({ title: "¿Salir?" });
  });

  const listOpen = () => {
    const { confirmDialog, notification } = useNotices.getState();
    const open = { question: confirmDialog, banner: notification, dialog: isStoreSwitchOpen };
    return Object.entries({ ...open, menu: useNavigation.getState().isMobileMenuOpen }).flatMap(([name, isOpen]) =>
      isOpen ? [name] : [],
    );
  };
  const left = [1, 2, 3, 4].map(() => {
    act(() => window.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", cancelable: true })));
    draw();
    return listOpen();
  });
  expect(left).toEqual([["banner", "dialog", "menu"], ["dialog", "menu"], ["menu"], []]);
});

function Title() {
  useWindowTitle();
  return null;
}

const restaurant = { businessType: "restaurant", restaurant: { enabled: true } };

test.each([
  { language: "es", store: {}, title: "Quorvi Business Manager | POS, inventario y administración de negocios" },
  { language: "en", store: {}, title: "Quorvi Business Manager | POS, inventory, and business management" },
  { language: "es", store: restaurant, title: "Quorvi Restaurantes | Mesas, cocina, caja y domicilios" },
  {
    language: "en",
    store: restaurant,
    title: "Quorvi Restaurants | Tables, kitchen, cash register, and delivery",
  },
  { language: "en", address: "/?source=chat_pwa", store: restaurant, title: "Quorvi Chat" },
])("the window is called $title", ({ language, address = "/login", store, title }) => {
  localStorage.setItem("velm-language", language);
  history.replaceState(null, "", address);
  useCollections.setState({ stores: [{ id: "faro", ...store }] });
  show(
    <QuorviLanguageProvider>
      <Title />
    </QuorviLanguageProvider>,
  );
  expect(document.title).toBe(title);
});
