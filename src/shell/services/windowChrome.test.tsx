/*
 * Mounts a small shell around useEscapeKey and checks what each press of Escape closes, then
 * mounts useWindowTitle alone and checks the title it gives the document. What is open lives
 * partly in the stores for notices and navigation, partly in the local state of a page, so a test
 * fills the stores, draws, sends key events and reads both again. The stores outlive a test, which
 * is why the session is set anew before each one.
 */
import { act, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { QuorviLanguageProvider } from "../../core/preferences/QuorviLanguageProvider";
import { BackLayerProvider } from "../../ui/backLayer/BackLayerProvider";
import { useBackLayer } from "../../ui/backLayer/useBackLayer";
import { BackButton } from "../../ui/controls/BackButton";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { GlobalConfirmDialog } from "../../ui/feedback/GlobalConfirmDialog";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { useCollections } from "../state/collections";
import { useNavigation } from "../state/navigation";
import { type AuthUser, useSession } from "../state/session";
import { setConfirmDialog, setNotification, showNotification, useNotices } from "./notices";
import { useEscapeKey, useWindowTitle } from "./windowChrome";

/**
 * A second call has to update what is drawn, not mount it anew: the first test redraws after each
 * press, and Page would otherwise start again with its customer open.
 */
const show = prepareTestPage();
/**
 * Bubbling takes the event from the body up to the listeners on window. It must be cancelable,
 * since a listener marks the press as used up with preventDefault.
 */
const ESCAPE = { key: "Escape", bubbles: true, cancelable: true };

beforeEach(() => {
  localStorage.clear();
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  // useEscapeKey listens only while somebody is signed in. The title tests give their store this
  // same id, faro.
  useSession.setState({ authUser: { uid: "ana" } as AuthUser, activeStoreId: "faro" });
});

function Shell({ isStoreSwitchOpen, closeStoreSwitch }: { isStoreSwitchOpen: boolean; closeStoreSwitch: () => void }) {
  useEscapeKey();
  const notices = useNotices();
  return (
    <>
      <GlobalConfirmDialog {...notices} setConfirmDialog={setConfirmDialog} setNotification={setNotification} />
      <QuorviModal isOpen={isStoreSwitchOpen} onClose={closeStoreSwitch} title="Cambiar tienda" />
      <Page />
    </>
  );
}

/** Another page led to it, and a customer is open on it. */
function Page() {
  const [isLeft, setIsLeft] = useState(false);
  const [isCustomerOpen, setIsCustomerOpen] = useState(true);
  useBackLayer({ isOpen: isCustomerOpen, close: () => setIsCustomerOpen(false) });
  return isLeft ? null : (
    <>
      <BackButton label="Volver" onClick={() => setIsLeft(true)} />
      {isCustomerOpen && <p>customer</p>}
    </>
  );
}

test("each press of Escape closes one thing, the innermost, and in the end leaves a page that another one led to", async () => {
  // A plain variable and not state, so closing the dialog changes nothing on the page until draw
  // passes the new value.
  let isStoreSwitchOpen = true;
  const draw = () =>
    show(
      <BackLayerProvider>
        <QuorviLanguageProvider>
          <Shell
            isStoreSwitchOpen={isStoreSwitchOpen}
            closeStoreSwitch={() => {
              isStoreSwitchOpen = false;
            }}
          />
        </QuorviLanguageProvider>
      </BackLayerProvider>,
    );
  useNavigation.setState({ isMobileMenuOpen: true });
  draw();
  act(() => {
    showNotification("Perfil bloqueado.");
    setConfirmDialog({ title: "¿Salir?" });
  });

  // The order of the keys is the order in which things should close: Object.entries keeps it, and
  // the loop compares with it.
  const listOpen = () => {
    const { confirmDialog, notification } = useNotices.getState();
    const open = {
      question: confirmDialog,
      banner: notification,
      dialog: isStoreSwitchOpen,
      menu: useNavigation.getState().isMobileMenuOpen,
      customer: document.body.textContent?.includes("customer"),
      page: document.querySelector('[aria-label="Volver"]'),
    };
    return Object.entries(open).flatMap(([name, isOpen]) => (isOpen ? [name] : []));
  };
  const things = listOpen();
  // With six things open, the first press must leave the last five, the second the last four, and
  // the sixth none. Two things closed at once would break the match.
  for (let closed = 1; closed <= things.length; closed++) {
    await act(async () => window.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", cancelable: true })));
    draw();
    expect(listOpen()).toEqual(things.slice(closed));
  }
  // Makes sure that all six were open to begin with; the loop alone would also pass with a shorter
  // list.
  expect(things).toEqual(["question", "banner", "dialog", "menu", "customer", "page"]);
});

test("Escape takes back the amount that is typed at the counter, and leaves the last sale's banner", () => {
  show(
    <QuorviLanguageProvider>
      <Shell isStoreSwitchOpen={false} closeStoreSwitch={() => {}} />
      <output data-quorvi-escape-clears="true" />
    </QuorviLanguageProvider>,
  );
  const pressEscape = () => act(() => void document.body.dispatchEvent(new KeyboardEvent("keydown", ESCAPE)));
  act(() => showNotification("Venta registrada."));
  pressEscape();
  expect(useNotices.getState().notification).not.toBeNull();
  // The selector in isClearingAmount asks for the value true, so the element may stay: with false,
  // the next press takes the banner.
  document.querySelector("output")?.setAttribute("data-quorvi-escape-clears", "false");
  pressEscape();
  expect(useNotices.getState().notification).toBeNull();
});

function Title() {
  useWindowTitle();
  return null;
}

const restaurant = { businessType: "restaurant", restaurant: { enabled: true } };

// The last case has a restaurant as its store and still gets the chat's title, because
// chooseWindowTitle asks for the chat first.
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
