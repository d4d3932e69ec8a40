import { closing } from "./landing/closing";
import { downloads } from "./landing/downloads";
import { features } from "./landing/features";
import { header, menuTemplates } from "./landing/header";
import { hero } from "./landing/hero";
import { catalogImport, localFirst, restaurants } from "./landing/strengths";

/** The whole home page, from top to bottom. */
export default `
<main class="quorvi-landing">
  ${header}
  ${hero}
  ${features}
  ${catalogImport}
  ${restaurants}
  ${localFirst}
  ${downloads}
  ${closing}
  ${menuTemplates}
</main>`;
