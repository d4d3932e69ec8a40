import { premiumAnimationPresets } from "../../../store-design/animationPresets";
import { premiumTypographyPresets } from "../../../store-design/designSystem/typographyPresets";

/** An entry of a table, as a choice among few. */
export const toOption = <Id extends string>({ id, label }: { id: Id; label: string }) => ({ value: id, label });

export const premiumAnimationOptions = premiumAnimationPresets.map(toOption);
export const premiumTypographyOptions = premiumTypographyPresets.map(toOption);
