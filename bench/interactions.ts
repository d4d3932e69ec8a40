/*
 * Gathers the timed interactions into one list of figures. An entry is only a description: open
 * loads a page, prepare brings it to the starting point and returns a place to press, act does
 * what is timed and undo leads back to the starting point. Where undo is absent, the effects of
 * the rounds add up. timeInteraction turns each description into a figure, and productSearch joins
 * the list as it is.
 */
import type { Page } from "playwright-core";
import type { KitSection } from "../kit/KitPage";
import { builderInteractions } from "./builderInteractions";
import { catalogInteractions } from "./catalogInteractions";
import { channelInteractions } from "./channelInteractions";
import { chatInteractions } from "./chatInteractions";
import { customerInteractions } from "./customerInteractions";
import type { BenchTools, Figure } from "./figure";
import { kitchenInteractions } from "./kitchenInteractions";
import { orderInteractions } from "./orderInteractions";
import { productSearch } from "./productSearch";
import {
  centerOf,
  type Interaction,
  openKit,
  openLargeStore,
  openStore,
  showSales,
  timeInteraction,
  touch,
} from "./timeInteraction";

/**
 * The helpers used here are function declarations, which are hoisted, so they can stand below the
 * list. The exported list reads this constant while the module loads and has to stay after it.
 */
const INTERACTIONS: Interaction[] = [
  opening("a question", "Pregunta", "Windows"),
  opening("a form of nine fields", "Formulario", "Windows"),
  opening("a product with 200 variants", "200 variables", "ProductEditor"),
  {
    name: "Typing a letter into the name of a product with 200 variants",
    events: ["keydown", "keypress", "beforeinput", "input"],
    open: openProductEditor,
    // The focus stays in the field between rounds, so act and undo only need the keyboard and the
    // returned point is never used.
    async prepare(page) {
      await page.getByRole("button", { name: "200 variables" }).tap();
      await page.getByLabel("Nombre *").focus();
      return { x: 0, y: 0 };
    },
    act: ({ page }) => page.keyboard.press("a"),
    undo: (page) => page.keyboard.press("Backspace"),
  },
  {
    name: "Opening the list of a product's 200 variants",
    events: ["click"],
    open: openProductEditor,
    async prepare(page) {
      await page.getByRole("button", { name: "200 variables" }).tap();
      // The pattern fixes only the beginning of the button's name, so whatever follows it does not
      // matter.
      return centerOf(page, "role=button[name=/^Añadir variables/]");
    },
    act: ({ page, place }) => page.mouse.click(place.x, place.y),
    async undo(page) {
      await page.keyboard.press("Escape");
      // The dialog has to be gone before the next round, or it could cover the button whose
      // coordinates act clicks.
      await page.getByRole("dialog", { name: "Añadir variables" }).waitFor({ state: "detached" });
    },
  },
  {
    name: "Typing a letter into one of 200 variants",
    events: ["keydown", "keypress", "beforeinput", "input"],
    open: openProductEditor,
    async prepare(page) {
      await page.getByRole("button", { name: "200 variables" }).tap();
      await page.getByRole("button", { name: /^Añadir variables/ }).tap();
      // The colon ends the number, so the pattern fits "Azul 1" but not "Azul 10" or "Azul 12".
      await page.getByRole("button", { name: /^Editar variable Azul 1:/ }).tap();
      await page.getByLabel("Nombre de variable").focus();
      return { x: 0, y: 0 };
    },
    act: ({ page }) => page.keyboard.press("a"),
    undo: (page) => page.keyboard.press("Backspace"),
  },
  {
    name: "Typing a digit into an amount",
    events: ["keydown", "keypress", "beforeinput", "input"],
    // This entry names no open, so the page it starts on is up to timeInteraction.
    async prepare(page) {
      await page.getByRole("textbox", { name: "Precio" }).focus();
      return { x: 0, y: 0 };
    },
    act: ({ page }) => page.keyboard.press("7"),
    undo: (page) => page.keyboard.press("Backspace"),
  },
  {
    name: "Dragging a sheet",
    events: ["touchmove"],
    async prepare(page) {
      await page.getByRole("button", { name: "Formulario" }).tap();
      return centerOf(page, "[data-quorvi-modal-header]");
    },
    // Only round 0 puts the finger down, and later rounds continue the same touch, which is never
    // lifted here. The finger is 40 pixels below its start in round 0, then 44, then 48, so each
    // round moves it to a new point.
    async act({ devTools, place: { x, y }, round }) {
      if (round === 0) await touch(devTools, "touchStart", { x, y });
      await touch(devTools, "touchMove", { x, y: y + 40 + round * 4 });
    },
  },
  {
    name: "Dragging a row",
    events: ["pointermove", "touchmove"],
    prepare: (page) => centerOf(page, "[aria-label='Mover Comprar cinta']"),
    // As with the sheet, one touch lasts through all rounds. The distance from the start goes 45,
    // 90, 135 and then 45 again, so two rounds in a row never end at the same point.
    async act({ devTools, place: { x, y }, round }) {
      if (round === 0) await touch(devTools, "touchStart", { x, y });
      // Each movement is over another row, which has to make room.
      await touch(devTools, "touchMove", { x, y: y + 45 * (1 + (round % 3)) });
    },
  },
  {
    name: "Typing a letter into the search of 20,000 products",
    events: ["keydown", "keypress", "beforeinput", "input"],
    open: openLargeStore,
    async prepare(page) {
      await openSearch(page);
      // Several search boxes may carry this name, and last takes the one that comes latest in the
      // document.
      await page.getByRole("searchbox", { name: "Buscar producto" }).last().focus();
      return { x: 0, y: 0 };
    },
    act: ({ page }) => page.keyboard.press("a"),
    undo: (page) => page.keyboard.press("Backspace"),
  },
  {
    name: "Adding one of 20,000 products to the cart",
    events: ["click"],
    open: openLargeStore,
    async prepare(page) {
      await openSearch(page);
      return centerOf(page, "[data-quorvi-pos-add-feedback] >> nth=0");
    },
    // There is no undo, so each click comes on top of the ones before it and the cart is not
    // emptied in between.
    act: ({ page, place }) => page.mouse.click(place.x, place.y),
  },
  {
    name: "Typing a digit of what the customer hands over",
    events: ["keydown", "keypress", "beforeinput", "input"],
    open: openStore,
    // The steps build on each other: a product goes into the cart through the search, the search
    // is closed, and only then is the field for the received amount opened.
    async prepare(page) {
      await openSearch(page);
      await page.locator("[data-quorvi-pos-add-feedback]").first().tap();
      await page.getByRole("button", { name: "Cerrar búsqueda" }).tap();
      await page.getByRole("button", { name: /^Recibido/ }).tap();
      await page.getByRole("textbox", { name: "Recibido" }).focus();
      return { x: 0, y: 0 };
    },
    act: ({ page }) => page.keyboard.press("7"),
    undo: (page) => page.keyboard.press("Backspace"),
  },
  {
    name: "Opening the list of the day among 50,000 sales",
    events: ["click"],
    async prepare(page) {
      await page.getByRole("region", { name: "El día en la caja" }).getByRole("radio", { name: "50.000" }).tap();
      // The entry for today's transactions belongs to this menu, so the menu has to be open before
      // centerOf can locate it.
      await openDayMenu(page);
      return centerOf(page, "role=menuitem[name=/Transacciones de hoy/]");
    },
    act: ({ page, place }) => page.mouse.click(place.x, place.y),
    // Closing the dialog does not bring the menu back, so undo opens it again. The next click then
    // finds the entry at the coordinates that prepare returned.
    async undo(page) {
      await page.keyboard.press("Escape");
      await page.getByRole("dialog").waitFor({ state: "detached" });
      await openDayMenu(page);
    },
  },
  {
    name: "Opening the inventory of 20,000 products",
    events: ["pointerup", "click"],
    open: openLargeInventory,
    // openLargeInventory ends on the inventory, so prepare leaves it first. What gets timed is
    // therefore a return to the list and not its first visit.
    async prepare(page) {
      await showSales(page);
      return centerOf(page, "role=button[name='Inventario']");
    },
    act: ({ page, place }) => page.mouse.click(place.x, place.y),
    undo: showSales,
  },
  {
    name: "Filtering the inventory of 20,000 products by a letter",
    events: ["keydown", "keypress", "beforeinput", "input"],
    open: openLargeInventory,
    async prepare(page) {
      await page.getByRole("textbox", { name: "Buscar productos" }).focus();
      return { x: 0, y: 0 };
    },
    act: ({ page }) => page.keyboard.press("a"),
    undo: (page) => page.keyboard.press("Backspace"),
  },
  {
    name: "Filtering the inventory of 20,000 products by a category",
    events: ["click"],
    open: openLargeInventory,
    prepare: (page) => centerOf(page, "role=button[name='Despensa']"),
    act: ({ page, place }) => page.mouse.click(place.x, place.y),
    // Choosing all categories removes the filter, so the next click on the category has something
    // to filter again.
    undo: (page) => page.getByRole("button", { name: "Todos" }).tap(),
  },
  {
    name: "Showing a saved product among 20,000 of the inventory",
    events: ["click"],
    open: (page, { siteUrl }) => openKit(page, siteUrl, "InventoryList"),
    async prepare(page) {
      await page.getByRole("radio", { name: "Muchos" }).tap();
      return centerOf(page, "role=button[name='Encarecer el primero']");
    },
    act: ({ page, place }) => page.mouse.click(place.x, place.y),
  },
  {
    name: "Showing the sale once a turn is open, after 500 turns and 50,000 sales",
    events: ["click"],
    open: openCashRegister,
    prepare: (page) => centerOf(page, "role=button[name='Turno']"),
    act: ({ page, place }) => page.mouse.click(place.x, place.y),
    // The same button opens and closes a turn, so a second press undoes the first. getByRole
    // accepts any name that contains the text unless exact is set, and "Iniciar Turno" on this
    // page contains it too.
    undo: (page) => page.getByRole("button", { name: "Turno", exact: true }).tap(),
  },
  {
    name: "Showing the next opening once a turn is closed, after 500 turns and 50,000 sales",
    events: ["click"],
    open: openCashRegister,
    // This is the reverse of the entry above: the turn is already open, act closes it and undo
    // opens it again.
    async prepare(page) {
      await openTurn(page);
      return centerOf(page, "role=button[name='Turno']");
    },
    act: ({ page, place }) => page.mouse.click(place.x, place.y),
    undo: openTurn,
  },
  {
    name: "Showing what the drawer should hold after 500 turns and 50,000 sales",
    events: ["click"],
    open: openCashRegister,
    async prepare(page) {
      await openTurn(page);
      return centerOf(page, "role=button[name='Cerrar Caja']");
    },
    act: ({ page, place }) => page.mouse.click(place.x, place.y),
    // Escape closes the dialog without finishing the closing of the drawer, so the turn is still
    // open for the next round and openTurn is not needed again.
    async undo(page) {
      await page.keyboard.press("Escape");
      await page.getByRole("dialog").waitFor({ state: "detached" });
    },
  },
  {
    name: "Adding a sale to the drawer's cash after 50,000 others",
    events: ["click"],
    open: openCashRegister,
    // The sale is made during an open turn. Nothing removes it afterwards, so each round adds one
    // more to the turn.
    async prepare(page) {
      await openTurn(page);
      return centerOf(page, "role=button[name='Venta']");
    },
    act: ({ page, place }) => page.mouse.click(place.x, place.y),
  },
  {
    name: "Changing to another page",
    events: ["click"],
    open: openStore,
    // The administration page is visited once and left again before the timing, so that act does
    // not measure its first visit.
    async prepare(page) {
      await page.getByRole("button", { name: "Administración" }).tap();
      await page.getByRole("button", { name: "Configuración de tienda" }).waitFor();
      await showSales(page);
      return centerOf(page, "[data-quorvi-bottom-nav-admin]");
    },
    act: ({ page, place }) => page.mouse.click(place.x, place.y),
    undo: showSales,
  },
];

async function openCashRegister(page: Page, { siteUrl }: BenchTools): Promise<void> {
  await page.goto(`${siteUrl}/bench/pages/cashRegister.html`);
  // The button for starting a turn shows that the page is ready and that no turn is open, which is
  // the state the entries above start from.
  await page.getByRole("button", { name: "Iniciar Turno" }).waitFor();
}

/**
 * Works only while no turn is open, since the same button would otherwise close it. The wait for
 * the balance makes sure that the open turn is showing before the caller looks for its buttons.
 */
async function openTurn(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Turno", exact: true }).tap();
  await page.getByText("Saldo actual:").waitFor();
}

async function openLargeInventory(page: Page, tools: BenchTools): Promise<void> {
  await openLargeStore(page, tools);
  await page.getByRole("button", { name: "Inventario" }).tap();
  // The list has a few more products when the device had already read the sample ones.
  await page.locator("[aria-setsize^='200']").first().waitFor();
}

function openSearch(page: Page): Promise<void> {
  // exact keeps out other buttons whose longer names contain this word.
  return page.getByRole("button", { name: "Buscar", exact: true }).tap();
}

function openDayMenu(page: Page): Promise<void> {
  // The region limits the search to the section of the day, so a button with the same name
  // elsewhere on the page does not interfere.
  return page.getByRole("region", { name: "El día en la caja" }).getByRole("button", { name: "Listas" }).tap();
}

function openProductEditor(page: Page, { siteUrl }: BenchTools): Promise<void> {
  return openKit(page, siteUrl, "ProductEditor");
}

/**
 * Makes an interaction that presses a button in a section of the kit and closes the resulting
 * dialog with Escape. text-is compares the whole text, so a button that says more than buttonName
 * does not match. The name is put between single quotes in the selector and must not contain one
 * itself.
 */
function opening(what: string, buttonName: string, section: KitSection): Interaction {
  return {
    name: `Opening ${what}`,
    events: ["click"],
    open: (page, { siteUrl }) => openKit(page, siteUrl, section),
    prepare: (page) => centerOf(page, `button:text-is('${buttonName}')`),
    act: ({ page, place }) => page.mouse.click(place.x, place.y),
    async undo(page) {
      await page.keyboard.press("Escape");
      await page.getByRole("dialog").waitFor({ state: "detached" });
    },
  };
}

/**
 * The figures keep the order in which the groups are spread here. map also passes the index and
 * the whole array, so a second parameter added to timeInteraction would receive the index.
 */
export const interactions: Figure[] = [
  ...INTERACTIONS,
  ...orderInteractions,
  ...kitchenInteractions,
  ...customerInteractions,
  ...catalogInteractions,
  ...builderInteractions,
  ...chatInteractions,
  ...channelInteractions,
]
  .map(timeInteraction)
  .concat(productSearch);
