import { beforeEach, expect, test } from "vitest";
import { asInCloud } from "../asInCloud";
import { Database } from "../database";
import { issueAccessTicket } from "../deviceAccess/accessTickets";
import { INVITE_TABLE } from "../deviceAccess/storeInvites";
import { FunctionCall, type FunctionGroup, type RunStep } from "../functionCall";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { invitedDeviceFunctions } from "./invitedDevices";

const invite = { inviteId: "i1", ownerUid: "ana", storeId: "s1", isEnabled: true };

let database: Database;
let code: string;
beforeEach(async () => {
  database = await Database.open();
  code = await database.change((draft) => {
    new PlainDocuments(draft, accountDataPath("ana")).set("stores", "s1", { name: "La Esquina" });
    draft.set(INVITE_TABLE, "i1", invite);
    return issueAccessTicket(draft, "code", invite).text;
  });
});

/** A device with a nameless account of its own. */
function ask(name: string, request: object, { uid, callerAddress }: { uid: string; callerAddress: string }) {
  const step: RunStep = (decide) => {
    const surroundings = { backendUrl: "", callerAddress, pageOrigin: "", bucket: "", wantedOutcome: "" };
    const caller = { uid, provider: "anonymous" } as const;
    const here = { ...surroundings, secrets: database.secrets, playsServices: true };
    return database.change(asInCloud((draft) => decide(new FunctionCall(name, caller, draft, here))));
  };
  const run = invitedDeviceFunctions[name] as FunctionGroup[string];
  const device = { deviceId: uid, deviceRecoveryKey: uid.padEnd(24, "-"), ...request };
  return "inSteps" in run ? run.inSteps(device, step) : step((call) => run(device, call));
}

test.each([
  { what: "guesses codes", name: "profileInviteRequestDeviceWithCode", tries: 5, accounts: 20, guess: "000000" },
  { what: "asks for access", name: "profileInviteRequestDevice", tries: 1, accounts: 50, guess: "" },
])("who $what from many accounts is stopped, and keeps nobody else out", async ({ name, tries, accounts, guess }) => {
  const stranger = (account: number) => ({ uid: `stranger-${account}`, callerAddress: "203.0.113.9" });
  const send = (account: number) => ask(name, { code: guess, inviteId: "i1" }, stranger(account));
  for (let attempt = 0; attempt < tries * accounts; attempt++) await send(attempt % accounts).catch(() => {});
  await expect(send(accounts)).rejects.toMatchObject({ status: "RESOURCE_EXHAUSTED" });
  const cashier = { uid: "cashier", callerAddress: "198.51.100.4" };
  expect(await ask(name, { code, inviteId: "i1" }, cashier)).toMatchObject({ status: "pending" });
});
