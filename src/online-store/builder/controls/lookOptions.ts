import { premiumAnimationPresets } from "../../../store-design/animationPresets";
import { premiumTypographyPresets } from "../../../store-design/designSystem/typographyPresets";

/** Turns an entry of a table into an option of a choice. */
export const toOption = <Id extends string>({ id, label }: { id: Id; label: string }) => ({ value: id, label });

export const premiumAnimationOptions = premiumAnimationPresets.map(toOption);
export const premiumTypographyOptions = premiumTypographyPresets.map(toOption);
