/*
 * Runs the loading of a guide with its real search and cache, while the backend client and fetch
 * are replaced. The tests set what the cloud answers and what each address returns, then look at
 * the file, the error message or the number of cloud requests. The cache outlives a single test,
 * so orders differ by guide number.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { forgetEnvios99GuidePdfRequest, loadEnvios99GuidePdf } from "./loadGuidePdf";

const pdf = vi.hoisted(() => vi.fn<(payload: object) => Promise<unknown>>());
// Vitest moves this call above the imports, so the mock it uses has to be created in vi.hoisted.
vi.mock("../../core/backend/backendClients", () => ({ shippingCenterClient: { pdf } }));

const store = { activeStoreId: "shop", shippingOwnerUid: "owner" };
/**
 * It has no .pdf ending and is recognised by the word "rotulo".
 */
const STORED = "https://carrier.test/old/rotulo/1";
const LATER = "https://carrier.test/new.pdf?key=1";
/**
 * As base64 this has only 24 characters, so it is found under a known field name but not
 * elsewhere.
 */
const PAPER = "%PDF-1.7 the label";

const fetched = vi.fn<(address: string) => Promise<Response>>();
/**
 * Unlisted addresses answer with 404.
 */
const answerWith = (pages: Record<string, string>) =>
  fetched.mockImplementation(async (address) => new Response(pages[address], { status: pages[address] ? 200 : 404 }));

let guideCount = 0;
/** Each order has its own guide, so that no test uses another one's cached file. */
const createOrder = (envios99: object = {}) => {
  guideCount++;
  return { id: "o1", orderNumber: "P-1", shipping: { envios99: { guideNumber: `70${guideCount}`, ...envios99 } } };
};

beforeEach(() => {
  pdf.mockReset().mockResolvedValue({});
  vi.stubGlobal("fetch", fetched.mockReset());
});

// Each case makes the earlier sources fail. By default the stored address returns a web page, so
// the cloud is asked. The padded text has 936 base64 characters, more than the 800 that a text
// under an unknown name needs.
test.each([
  { text: "from the address that the order holds", pages: { [STORED]: PAPER }, answer: {} },
  { text: "from the cloud when that address leads to a web page", answer: { pdfBase64: btoa(PAPER) } },
  { text: "from an address of the cloud when its text is none", answer: { pdf: btoa("<html>"), url: LATER } },
  { text: "from deep inside the answer", answer: { data: [{ paper: btoa(PAPER.padEnd(700)) }] } },
  { text: "from an address without a name", answer: { data: { a: { rotulo: LATER } } } },
])("the guide comes $text", async ({ pages = { [STORED]: "<html>Expired</html>", [LATER]: PAPER }, answer }) => {
  answerWith(pages);
  pdf.mockResolvedValue(answer);
  const file = await loadEnvios99GuidePdf(store, createOrder({ labelUrl: STORED }));
  expect(await file.text()).toContain(PAPER);
  expect(file.type).toBe("application/pdf");
});

// The message depends on whether a text that looks like a PDF was found. "JVBERi0..." starts like
// one but can't be read, while the other answers contain no such text.
test.each([
  { text: "nothing", answer: {}, message: "99Envios no entrego un PDF descargable para esta guia." },
  { text: "a web page", answer: { url: LATER }, message: "99Envios no entrego un PDF descargable para esta guia." },
  {
    text: "a short text without a name",
    answer: { paper: btoa(PAPER) },
    message: "99Envios no entrego un PDF descargable para esta guia.",
  },
  {
    text: "a torn text",
    answer: { base64: "JVBERi0..." },
    message: "No fue posible leer el PDF recibido de 99Envios.",
  },
])("a carrier that sends $text has sent no guide", async ({ answer, message }) => {
  answerWith({ [LATER]: "<html>Sign in</html>" });
  pdf.mockResolvedValue(answer);
  await expect(loadEnvios99GuidePdf(store, createOrder())).rejects.toThrow(message);
});

test("a guide is downloaded once, and another one of the same order anew", async () => {
  pdf.mockResolvedValue({ pdfBase64: btoa(PAPER) });
  const order = createOrder();
  // Both calls start before either has a file, so they have to share one request.
  await Promise.all([loadEnvios99GuidePdf(store, order), loadEnvios99GuidePdf(store, order)]);
  await loadEnvios99GuidePdf(store, order);
  expect(pdf).toHaveBeenCalledOnce();
  // The order id is the same, but the new guide number gives another key.
  await loadEnvios99GuidePdf(store, createOrder());
  expect(pdf).toHaveBeenCalledTimes(2);
  expect(pdf).toHaveBeenLastCalledWith({
    mode: "real-backend",
    storeId: "shop",
    ownerUid: "owner",
    orderId: "o1",
    orderNumber: "P-1",
    tipoPdf: 2,
  });
});

test("who gave up waiting for a guide, or can't use its file, can ask afresh", async () => {
  pdf.mockReturnValueOnce(new Promise(() => {})).mockResolvedValue({ pdfBase64: btoa(PAPER) });
  const order = createOrder();
  // This promise never settles, so it can't be awaited.
  void loadEnvios99GuidePdf(store, order);
  forgetEnvios99GuidePdfRequest(store, order);
  expect(await (await loadEnvios99GuidePdf(store, order)).text()).toBe(PAPER);
  // Now the request is finished, and it is the kept file that has to go, which leads to the third
  // request.
  forgetEnvios99GuidePdfRequest(store, order);
  await loadEnvios99GuidePdf(store, order);
  expect(pdf).toHaveBeenCalledTimes(3);
});
