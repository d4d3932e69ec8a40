/*
 * Shows the form for a new team profile, once for a shop and once for a restaurant, and the list
 * of profiles, once filled and once empty. Each form keeps its draft and credential in its own
 * state, so typing in one leaves the other alone. The lists get constant people and balances, and
 * a function that decides which actions a profile offers. Nothing is saved: an entry lasts until
 * its form is unmounted.
 */
import { useState } from "react";
import { ProfileForm } from "../src/admin/team/ProfileForm";
import { ProfileList } from "../src/admin/team/ProfileList";
import type { ProfileDraft } from "../src/admin/team/teamActions";
import type { TeamProfile } from "../src/core/rules/profiles";
import { Section } from "./Section";

const SHOP = { id: "kit", catalogEnabled: true };
/**
 * Extends the shop, so both stores share an id and an enabled catalog and differ in the restaurant
 * fields and the password mode.
 */
const RESTAURANT = {
  ...SHOP,
  businessType: "restaurant",
  restaurant: { enabled: true },
  profileSecurityMode: "password",
};

/**
 * The owner is a row in the list and also the editor in both forms.
 */
const ana: TeamProfile = { id: "ana", storeId: "kit", name: "Ana Torres", role: "master", isOwner: true };
/**
 * Fields that aren't named here, such as the store, come from the owner. The id must equal the key
 * of the cash balance below.
 */
const cashier: TeamProfile = { ...ana, id: "caja", name: "Caja 1", role: "sales", isOwner: false };
const actions = { onEdit: () => {}, onDelete: () => {}, onDeleteWithRecords: () => {} };

export function Team() {
  // One balance belongs to the cashier's profile and the other to a guest without a profile; both
  // are found by id. The owner's row offers editing alone, the cashier's all three actions.
  return (
    <div className="grid gap-4 lg:grid-cols-2">
      <Section title="Perfil de una tienda">
        <Form store={SHOP} />
      </Section>
      <Section title="Integrante de un restaurante">
        <Form store={RESTAURANT} />
      </Section>
      <Section title="Perfiles">
        <ProfileList
          store={SHOP}
          profiles={[ana, cashier]}
          cashBalances={
            new Map([
              ["caja", 186_500],
              ["nancy", 31_500],
            ])
          }
          guests={[{ id: "nancy", name: "Nancy", job: "Caja abierta, sin perfil en esta tienda" }]}
          getActions={({ isOwner }) => (isOwner ? { onEdit: actions.onEdit } : actions)}
        />
      </Section>
      <Section title="Sin perfiles">
        <ProfileList store={SHOP} profiles={[]} cashBalances={new Map()} guests={[]} getActions={() => false} />
      </Section>
    </div>
  );
}

function Form({ store }: { store: typeof SHOP }) {
  // Changes arrive in parts: a change of the name keeps role, permissions and photo. Merging into
  // the current draft lets two changes in a row both survive.
  const [draft, setDraft] = useState<ProfileDraft>({ name: "", role: "sales", permissions: ["orders"], photo: "" });
  const [credential, setCredential] = useState("");
  return (
    <ProfileForm
      isNew
      store={store}
      editor={ana}
      draft={draft}
      onChange={(change) => setDraft((current) => ({ ...current, ...change }))}
      credential={credential}
      onCredentialChange={setCredential}
      showNotification={() => {}}
    />
  );
}
