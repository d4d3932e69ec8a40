import { expect, test } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { findGivingDrawer } from "./givingDrawer";

const alma: TeamProfile = { id: "alma", name: "Alma", role: "master", storeId: "s1" };
const ciro: TeamProfile = { id: "ciro", name: "Ciro", role: "sales", storeId: "s1", permissions: ["orders_cancel"] };
const ofAlma = { id: "alma-1", profileId: "alma", storeId: "s1", status: "closed" };
const ofBea = { ...ofAlma, id: "bea-1", profileId: "bea" };
const openTurns = ["alma", "bea", "ciro"].map((profileId) => {
  return { id: `${profileId}-2`, profileId, storeId: "s1", status: "open" };
});
const byBea = [{ amount: 50_000, isCash: true, shiftId: "bea-1" }];
const byAlma = [{ amount: 16_000, isCash: true, shiftId: "alma-1" }];

interface Deed {
  what: string;
  profile: TeamProfile;
  payments?: typeof byBea;
  /** Who has no drawer open. */
  away?: readonly string[];
  settings?: { cashierMode?: boolean; sellerMode?: boolean };
  giverId: string;
  choices?: string[];
}

test.each<Deed>([
  { what: "a cashier gives back what Bea took", profile: ciro, giverId: "ciro-2", choices: ["ciro-2", "bea-2"] },
  { what: "the owner corrects what Bea got wrong", profile: alma, giverId: "bea-2", choices: ["alma-2", "bea-2"] },
  {
    what: "the owner, while Bea is away",
    profile: alma,
    away: ["bea"],
    giverId: "alma-2",
    choices: ["alma-2", "ciro-2"],
  },
  { what: "the owner, without a drawer", profile: alma, away: ["alma"], giverId: "" },
  { what: "the same, while Bea is away", profile: alma, away: ["alma", "bea"], giverId: "", choices: ["ciro-2"] },
  {
    what: "the owner, without a drawer, of what she sold herself",
    profile: alma,
    payments: byAlma,
    away: ["alma", "ciro"],
    giverId: "",
    choices: ["bea-2"],
  },
  { what: "a cashier without a drawer", profile: ciro, away: ["ciro", "bea"], giverId: "" },
  {
    what: "a sale by card",
    profile: alma,
    payments: byBea.map((paid) => ({ ...paid, isCash: false })),
    giverId: "alma-2",
  },
  { what: "a store that counts no drawers", profile: ciro, settings: { cashierMode: false }, giverId: "" },
  { what: "whoever sells for a cashier", profile: ciro, settings: { sellerMode: true }, giverId: "" },
])("$what: out of '$giverId'", ({ profile, payments = byBea, away = [], settings, giverId, choices = [] }) => {
  const shifts = [ofAlma, ofBea, ...openTurns.filter(({ profileId }) => !away.includes(profileId))];
  const place = { cashierMode: true, sellerMode: false, activeStoreId: "s1", selectedProfile: profile, ...settings };
  const found = findGivingDrawer({ data: { shifts }, settings: place }, payments);
  expect({ ...found, choices: found.choices.map(({ id }) => id) }).toEqual({ giverId, choices });
});

test.each([
  { difference: -50_000, away: ["alma", "bea", "ciro"], giverId: "", choices: ["bea-1"] },
  { difference: -50_000, away: ["alma"], giverId: "bea-2", choices: ["bea-2", "bea-1"] },
  { difference: 0, away: ["alma", "bea", "ciro"], giverId: "", choices: [] },
])("what was charged twice may have been missing in the last count: $choices", ({ difference, away, ...wanted }) => {
  const counted = { ...ofBea, endTime: new Date().toISOString(), difference };
  const shifts = [counted, ...openTurns.filter(({ profileId }) => !away.includes(profileId))];
  const settings = { cashierMode: true, sellerMode: false, activeStoreId: "s1", selectedProfile: alma };
  const { giverId, choices } = findGivingDrawer({ data: { shifts }, settings }, byBea);
  expect({ giverId, choices: choices.map(({ id }) => id) }).toEqual(wanted);
});
