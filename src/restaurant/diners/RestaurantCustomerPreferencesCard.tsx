/*
 * Shows what a restaurant may know of one diner's tastes, and opens the form to change it. The
 * outer component decides whether there is a diner at all and gives each one an instance of their
 * own; the inner one reads the profile through `useDinerProfile` and passes that hook's `save` to
 * the dialog. A saved answer becomes the hook's profile, so the tiles change without another read.
 */
import { Pencil, RefreshCw, UtensilsCrossed } from "lucide-react";
import { useState } from "react";
import type { ListedCustomer } from "../../customers/customerList";
import { isGeneralCustomer } from "../../customers/customerList";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { Tiles } from "../../ui/Tiles";
import { DIETARY_TAG_OPTIONS, type RestaurantCustomerProfile } from "./customerProfile";
import type { FavoriteCandidate } from "./favoriteCandidates";
import { PreferencesDialog } from "./PreferencesDialog";
import { type Diner, useDinerProfile } from "./useDinerProfile";

/**
 * `customerId` is left out because the card takes it from `customer`, so the two can't contradict
 * each other.
 */
interface PreferencesCardProps extends Omit<Diner, "customerId"> {
  customer: ListedCustomer;
  favoriteCandidates: readonly FavoriteCandidate[];
}

/** What the history of a diner can't tell: what they can't eat, and what they like. Nobody in particular has none. */
export default function RestaurantCustomerPreferencesCard({ customer, ...card }: PreferencesCardProps) {
  // Returning before `DinerPreferences` is mounted also means that no request goes out for a
  // customer without a profile.
  if (!customer.id || isGeneralCustomer(customer)) return null;
  // The key makes React mount a new instance for another diner. Without it the old profile, an
  // open form and an answer still on its way would carry over to the next one.
  return <DinerPreferences key={customer.id} {...card} customerId={customer.id} />;
}

function DinerPreferences({ favoriteCandidates, ...diner }: Diner & Pick<PreferencesCardProps, "favoriteCandidates">) {
  // `profile` is undefined until a first answer succeeds, and a later read that fails leaves the
  // last one in place. `isBusy` covers reading as well as saving, so one flag locks both buttons
  // and the dialog.
  const { profile, isBusy, refresh, save } = useDinerProfile(diner);
  const [isEditing, setIsEditing] = useState(false);
  // Without a profile the text depends on `isBusy`: still asking, or failed with the advice to ask
  // about allergies. The dialog is mounted only while editing, so each opening starts from the
  // current profile and a new action id.
  return (
    <section
      aria-label="Preferencias del restaurante"
      data-quorvi-restaurant-customer-preferences="true"
      className="flex flex-col gap-3 rounded-card border border-line bg-surface p-4"
    >
      <header className="flex flex-wrap items-start gap-3">
        <UtensilsCrossed size={20} aria-hidden className="mt-0.5 shrink-0 text-muted" />
        <div className="min-w-48 flex-1">
          <h3 className="font-semibold">Preferencias del restaurante</h3>
          <p className="text-muted text-small">
            Información opcional y privada para atender mejor; el historial sigue viviendo en el CRM de Quorvi.
          </p>
        </div>
        <div className="flex gap-2">
          <QuorviSecondaryButton
            icon={RefreshCw}
            aria-label="Actualizar preferencias"
            title="Actualizar preferencias"
            loading={isBusy}
            onClick={refresh}
            className="w-11 px-0"
          />
          <QuorviSecondaryButton icon={Pencil} disabled={!profile || isBusy} onClick={() => setIsEditing(true)}>
            Editar
          </QuorviSecondaryButton>
        </div>
      </header>
      {profile ? (
        <KnownPreferences profile={profile} favoriteCandidates={favoriteCandidates} />
      ) : (
        <p role="status" className={isBusy ? "text-muted" : "text-warn"}>
          {isBusy ? "Consultando preferencias…" : "No fue posible consultar las preferencias. Pregunta por alergias."}
        </p>
      )}
      {profile && isEditing && (
        <PreferencesDialog
          profile={profile}
          favoriteCandidates={favoriteCandidates}
          isSaving={isBusy}
          onSave={save}
          onClose={() => setIsEditing(false)}
        />
      )}
    </section>
  );
}

interface KnownPreferencesProps extends Pick<PreferencesCardProps, "favoriteCandidates"> {
  profile: RestaurantCustomerProfile;
}

function KnownPreferences({ profile, favoriteCandidates }: KnownPreferencesProps) {
  const { preferenceConsent, marketingConsent, allergens, dietaryTags, favoriteProductIds } = profile;
  // Answers before the tiles, because the lists of such a profile are empty and "Ninguno
  // registrado" would read as if the diner had no allergies.
  if (!preferenceConsent.accepted) {
    return <p className="text-muted">El comensal no ha autorizado guardar preferencias gastronómicas.</p>;
  }
  // A stored tag that isn't among the options is shown as it is: "vegan" becomes "Vegano", an
  // unknown "ninth" stays "ninth".
  const labelOf = (tag: string) => DIETARY_TAG_OPTIONS.find(({ value }) => value === tag)?.label ?? tag;
  // A profile holds only ids, and names come from the candidates. With favourites "old" and
  // "older" and only "soup" as a candidate no name is found, so the tile counts them: "2 plato(s)
  // o bebida(s)".
  const favorites = favoriteCandidates.filter(({ id }) => favoriteProductIds.includes(id)).map(({ name }) => name);
  // Consent to promotions can stand without a channel; the empty text then gives way to this
  // wording. The tile uses it only if that consent is accepted.
  const channels = marketingConsent.channels.join(", ") || "Autorizadas sin canal";
  return (
    <Tiles
      tiles={[
        [
          "Alérgenos declarados",
          <span key="allergens" className={allergens.length > 0 ? "font-bold text-bad" : ""}>
            {allergens.join(", ") || "Ninguno registrado"}
          </span>,
        ],
        ["Preferencias alimentarias", dietaryTags.map(labelOf).join(", ") || "Sin preferencias"],
        ["Favoritos", favorites.join(", ") || `${favoriteProductIds.length} plato(s) o bebida(s)`],
        ["Promociones", marketingConsent.accepted ? channels : "No autorizadas"],
      ]}
    />
  );
}
