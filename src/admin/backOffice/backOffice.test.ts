/*
 * Checks how a refresh merges with accounts added by a search, with the directory replaced by
 * mocks.
 */
import { expect, test, vi } from "vitest";

/**
 * Hoisted, because vi.mock is moved above ordinary declarations and its factory needs this object.
 */
const directory = vi.hoisted(() => ({ refreshDeveloperDirectory: vi.fn(), findAccount: vi.fn() }));
vi.mock("./accountDirectory", () => directory);
const { addAccount, refreshAccounts, useBackOffice } = await import("./backOffice");

const account = (uid: string, name = uid) => ({ uid, name });
const listAccounts = () => useBackOffice.getState().refreshedAccounts.map(({ name }) => name);

test("an account that the list doesn't reach stays through a refresh, as it is by then", async () => {
  const { refreshDeveloperDirectory, findAccount } = directory;
  findAccount.mockImplementation(async (uid) => account(uid));
  await addAccount("marta");
  await addAccount("gone");
  // Adds "eva" while the refresh is under way, so she isn't among the accounts it reads again.
  refreshDeveloperDirectory.mockImplementation(async () => {
    await addAccount("eva");
    return [account("ana")];
  });
  findAccount.mockImplementation(async (uid) => (uid === "gone" ? null : account(uid, `${uid} anew`)));
  await refreshAccounts();
  // "gone" disappears because reading it again gave null.
  expect(listAccounts()).toEqual(["ana", "marta anew", "eva anew"]);
});
