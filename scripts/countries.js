// Writes the names of the countries, one file a language: src/assets/countries/CODE.json.
//   node scripts/countries.js
import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

const FOLDER = fileURLToPath(new URL('../src/assets/countries/', import.meta.url));

const LANGUAGES = [
  ...['ar', 'bg', 'ca', 'cs', 'de', 'en', 'es', 'es-mx', 'eu', 'fa', 'fr', 'he'],
  ...['hu', 'it', 'ja', 'nl', 'pl', 'pt-br', 'ru', 'sv', 'tr', 'zh-cn', 'zh-tw'],
];

/** ISO 3166-1 alpha-2. */
const COUNTRIES = `
AD AE AF AG AI AL AM AO AQ AR AS AT AU AW AX AZ BA BB BD BE BF BG BH BI BJ BL BM BN BO BQ BR BS BT BV BW BY BZ
CA CC CD CF CG CH CI CK CL CM CN CO CR CU CV CW CX CY CZ DE DJ DK DM DO DZ EC EE EG EH ER ES ET FI FJ FK FM FO
FR GA GB GD GE GF GG GH GI GL GM GN GP GQ GR GS GT GU GW GY HK HM HN HR HT HU ID IE IL IM IN IO IQ IR IS IT JE
JM JO JP KE KG KH KI KM KN KP KR KW KY KZ LA LB LC LI LK LR LS LT LU LV LY MA MC MD ME MF MG MH MK ML MM MN MO
MP MQ MR MS MT MU MV MW MX MY MZ NA NC NE NF NG NI NL NO NP NR NU NZ OM PA PE PF PG PH PK PL PM PN PR PS PT PW
PY QA RE RO RS RU RW SA SB SC SD SE SG SH SI SJ SK SL SM SN SO SR SS ST SV SX SY SZ TC TD TF TG TH TJ TK TL TM
TN TO TR TT TV TW TZ UA UG UM US UY UZ VA VC VE VG VI VN VU WF WS YE YT ZA ZM ZW`.match(/\w+/g);

for (const language of LANGUAGES) {
  // Both Spanish files hold the same names.
  const locale = language === 'es-mx' ? 'es' : language;
  const names = new Intl.DisplayNames(locale, { type: 'region' });
  const { compare } = new Intl.Collator(locale);
  const lines = COUNTRIES.map((code) => [code, names.of(code)])
    .sort(([, left], [, right]) => compare(left, right))
    .map(([code, name]) => `${JSON.stringify(code)}: ${JSON.stringify(name)}`);
  writeFileSync(`${FOLDER}${language}.json`, `{\n${lines.join(',\n')}\n}\n`);
}
