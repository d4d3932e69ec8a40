import { restaurantClient } from "../../../core/backend/backendClients";
import { describeFailure } from "../../../core/backend/refusals";
import { formatMoney } from "../../../core/rules/money";
import { type GastronomyProfile, normalizeGastronomyProfile } from "../../../goods/menu/gastronomyProfile";
import { getRecipeCostPerServing } from "../../../goods/menu/recipeAvailability";
import { awaitAnswer } from "../../operations/shellServices";
import type { RestaurantHub } from "../../settings/hub/restaurantHub";

/**
 * Saves a dish's profile. Fields that are unchanged since `before` keep what another device has written meanwhile.
 * Without an answer, says why and returns undefined.
 */
export async function saveGastronomyProfile(
  { profile, before }: { profile: GastronomyProfile; before: GastronomyProfile },
  { account, showNotification }: Pick<RestaurantHub, "account" | "showNotification">,
): Promise<GastronomyProfile | undefined> {
  try {
    const answer = await awaitAnswer(restaurantClient.restaurantGastronomySaveProduct({ ...account, profile, before }));
    const { profile: kept = profile, plateCost = getRecipeCostPerServing(profile) } = answer as SavedProfile;
    showNotification(`Receta guardada. Costo estimado por porción: ${formatMoney(plateCost)}.`);
    return normalizeGastronomyProfile(kept);
  } catch (error) {
    showNotification(describeFailure(error, "No fue posible guardar la configuración gastronómica."), "error");
    return undefined;
  }
}

interface SavedProfile {
  profile?: unknown;
  plateCost?: number;
}
