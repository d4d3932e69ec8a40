// @vitest-environment jsdom
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { PlainDocuments } from "../../../backend/plainDocuments";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { prepareTestPage } from "../../ui/controls/testing/testPage";

/**
 * The application's modules are imported dynamically below, because static imports would run
 * before the test shop is open.
 */
const { backend, session, cloud } = await openTestShop();
const { ownerUid } = session;
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { importPublicCustomerForm } = await import("../../customers/customerFormIntake");
const { useBuyersInbox } = await import("../loading/buyersInbox");
const { useNavigation } = await import("../state/navigation");
const { useSession } = await import("../state/session");
const { useCustomerFormIntake } = await import("./customerFormIntake");
const show = prepareTestPage();

/**
 * The two hooks belong together: one brings in the buyers' forms, the other saves what arrives.
 */
function Intake() {
  useBuyersInbox("forms");
  useCustomerFormIntake();
  return null;
}

const FORMS = "public_customer_forms";
const form = { ownerUid, storeId: "s1", status: "customer_update_request", updatedAt: "2026-03-05T10:00:00.000Z" };
/**
 * Runs a callback on the backend's documents and hands back its result, so it serves for reading
 * as well as writing.
 */
const root = <Result,>(use: (documents: PlainDocuments) => Result) =>
  backend.database.change((draft) => use(new PlainDocuments(draft, "")));
const readForms = () => root((documents) => documents.list(FORMS).map(([id, { status }]) => `${id} ${status}`));

test("a buyer's new data get to the customer whom the store has, and somebody new becomes one, also beside the catalog", async () => {
  const rosa = { id: "rosa", storeId: "s1", name: "Rosa Díaz", phone: "3001112233" };
  const ana = { id: "ana", storeId: "s1", name: "Ana Paz", phone: "3001110000", publicFormId: "own" };
  await cloud((store) => {
    for (const customer of [rosa, ana]) store.set("customers", customer.id, customer);
  });
  await root((documents) => {
    // Anybody can know her telephone: her next order would go to Calle 9.
    const asked = { name: "camilo", phone: "3001112233", email: "rosa@correo.co", address: "Calle 9", city: "cali" };
    // This form has Rosa's telephone but another name. The e-mail address she lacked is filled in,
    // her name stays, and the address waits for a decision.
    documents.set(FORMS, "known", { ...form, ...asked });
    // Ana's form carries her own name and telephone, and its id is the publicFormId of her record:
    // the address is taken over without asking.
    documents.set(FORMS, "own", { ...form, ...ana, address: "Calle 2" });
    documents.set(FORMS, "new", { ...form, name: "luis vega", phone: "3109998877" });
    // A pending form is no request to update a customer, so it has to stay as it is.
    documents.set(FORMS, "waiting", { ...form, name: "Eva", phone: "3200000001", status: "pending" });
  });
  setAccountDataOwner(ownerUid);
  // With the catalog open, the intake can't count on a customers page having loaded the list.
  useNavigation.setState({ activeTab: "catalog" });
  useSession.setState({
    authUser: { uid: ownerUid, email: null, displayName: null, isAnonymous: false },
    authLoading: false,
    isOnline: true,
    activeStoreId: "s1",
  });
  show(<Intake />);

  const taken = ["known authorization_requested", "own imported", "new imported", "waiting pending"];
  // The hook works in the background and gives no promise to wait for, hence the polling.
  await expect.poll(readForms).toEqual(taken);
  const customers = await cloud((store) => store.list("customers").map(([, customer]) => customer));
  expect(customers).toMatchObject([
    { ...rosa, email: "rosa@correo.co", completedFromPublicForm: true },
    { ...ana, address: "Calle 2" },
    { name: "Luis Vega", phone: "3109998877", createdFromPublicForm: true },
  ]);
  // toMatchObject overlooks additional fields, so the missing address needs a check of its own.
  expect(customers[0]).not.toHaveProperty("address");
  // What wasn't taken over is kept in the log as a pending request, with the town's name already
  // capitalized.
  expect(await cloud((store) => store.list("authorization_logs").map(([, log]) => log))).toMatchObject([
    {
      type: "customer_update",
      status: "pending",
      customerId: "rosa",
      profileId: "public_form",
      requestedCustomer: { address: "Calle 9", city: "Cali" },
    },
  ]);
});

// The telephone needs a second sign that agrees. "eva ruiz" fits the known "Eva", and "52.100"
// equals 52100 without its dot, even beside the name "e.". A document or town that contradicts the
// record outweighs a name that fits.
test.each([
  { what: "her telephone and name", written: { name: "eva ruiz" }, address: "Calle 5" },
  { what: "her telephone and document", written: { name: "e.", document: "52.100" }, address: "Calle 5" },
  { what: "her telephone alone", written: { name: "camilo" }, address: undefined },
  { what: "another document", written: { name: "eva", document: "7" }, address: undefined },
  { what: "another town than the known one", written: { name: "eva", city: "bogotá" }, address: undefined },
])("a known customer's first address is taken over from a form with $what: $address", async ({ written, address }) => {
  // The stored number has the prefix 57 and the form's has spaces; the two still have to count as
  // the same telephone.
  const eva = { id: "eva", storeId: "s1", name: "Eva", document: "52100", phone: "573001115555", city: "Cali" };
  await cloud((store) => store.set("customers", "eva", eva));
  // `written` comes last to override the shared fields. Each form names Eva in linkedCustomerId,
  // yet three cases leave the address out: the link alone proves nothing.
  const sent = {
    ...form,
    id: "eva-form",
    phone: "300 111 5555",
    address: "Calle 5",
    linkedCustomerId: "eva",
    ...written,
  };
  await root((documents) => documents.set(FORMS, sent.id, sent));
  const services = { onCloudRecordsWritten() {}, onCustomersWritten() {}, onAuthorizationRequested() {} };
  await importPublicCustomerForm(sent, [eva], services);
  const known = await cloud((store) => store.get("customers", "eva"));
  // Whatever name or town the form brings, the known ones stay.
  expect(known).toMatchObject({ name: "Eva", city: "Cali" });
  expect(known?.address).toBe(address);
});

// An e-mail address alone doesn't make two people one: with another name and telephone, the form
// creates a customer under its own id.
test("whoever leaves somebody else's e-mail address in the form of a shared phone is a customer of their own", async () => {
  const mail = "casa@correo.co";
  const known = { id: "mother", storeId: "s1", name: "Luz Mora", phone: "3160000001", email: mail };
  const sent = { ...form, id: "son-form", name: "Iván Gil", phone: "3160000002", email: mail };
  await cloud((store) => store.set("customers", "mother", known));
  await root((documents) => documents.set(FORMS, sent.id, sent));
  const onAuthorizationRequested = vi.fn();
  const services = { onCloudRecordsWritten() {}, onCustomersWritten() {}, onAuthorizationRequested };
  await importPublicCustomerForm(sent, [known], services);
  expect(await cloud((store) => store.get("customers", "son-form"))).toMatchObject({ name: "Iván Gil" });
  // toEqual compares the whole record, so even an added field on the mother's would fail.
  expect(await cloud((store) => store.get("customers", "mother"))).toEqual(known);
  // Nothing of the known customer is to change, so nobody has to decide either.
  expect(onAuthorizationRequested).not.toHaveBeenCalled();
});

test("two forms of one new person, taken over by several devices at once, make one customer", async () => {
  // The SDK tells of each attempt that another device overtook.
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const sent = { ...form, name: "Nora Paz", phone: "3157770000", address: "Calle 4" };
  // The second form points to the first by linkedCustomerId, so both should end in the customer
  // "first".
  const forms = [
    { ...sent, id: "first" },
    { ...sent, id: "second", linkedCustomerId: "first" },
  ];
  await root((documents) => {
    for (const { id, ...fields } of forms) documents.set(FORMS, id, fields);
  });
  const services = { onCloudRecordsWritten() {}, onCustomersWritten() {}, onAuthorizationRequested() {} };
  // Four imports run at once, two for each form, and all get an empty customer list. None can
  // learn of the others from its arguments, so a duplicate can only be prevented by what is in the
  // cloud.
  await Promise.all([...forms, ...forms].map((each) => importPublicCustomerForm(each, [], services)));
  const customers = await cloud((store) => store.list("customers").map(([, customer]) => customer));
  expect(customers.filter(({ phone }) => phone === sent.phone)).toMatchObject([{ id: "first", address: "Calle 4" }]);
  // Both forms must be closed, including the one that added no customer; otherwise it would be
  // taken up again.
  const statuses = await root((documents) => forms.map(({ id }) => documents.get(FORMS, id)?.status));
  expect(statuses).toEqual(["imported", "imported"]);
});
