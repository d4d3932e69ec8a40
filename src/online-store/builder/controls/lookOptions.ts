import { premiumAnimationPresets } from "../../../store-design/animationPresets";
import { premiumTypographyPresets } from "../../../store-design/designSystem/typographyPresets";

const toOption = <Id extends string>({ id, label }: { id: Id; label: string }) => ({ value: id, label });

export const premiumAnimationOptions = premiumAnimationPresets.map(({ id, label }) => toOption({ id, label }));
export const premiumTypographyOptions = premiumTypographyPresets.map(toOption);
