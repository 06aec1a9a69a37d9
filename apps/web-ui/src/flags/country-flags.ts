/** The flag images by the names of their files. */
const flagUrlModules: Record<string, string> = import.meta.glob(
  '../../../../resources/icons/legacy/country-flags/*.svg',
  { eager: true, query: '?no-inline', import: 'default' },
)
const FLAG_URL_BY_SLUG = new Map(
  Object.entries(flagUrlModules).map(([path, url]) => [path.replace(/^.*\/|\.svg$/g, ''), url]),
)

/** Flags that we do not bring along come from there. */
const TWEMOJI_CDN = 'https://cdn.jsdelivr.net/gh/twitter/twemoji@14.0.2/assets/72x72'

const FIRST_REGIONAL_INDICATOR = 0x1f1e6

/** The flag of a country that a client reports, in any letter case. */
export function getCountryFlagUrl(countryCode: string | null | undefined): string | undefined {
  const slug = ISO_TO_FLAG_SLUG.get(countryCode?.toUpperCase() ?? '')
  return slug && FLAG_URL_BY_SLUG.get(slug)
}

/** The image of a flag emoji and the country code that it spells. */
export function flagOfEmoji(pair: string): { code: string; url: string } {
  const symbols = Array.from(pair, (symbol) => symbol.codePointAt(0)!)
  const code = String.fromCharCode(...symbols.map((symbol) => symbol - FIRST_REGIONAL_INDICATOR + 65))
  const remote = `${TWEMOJI_CDN}/${symbols.map((symbol) => symbol.toString(16)).join('-')}.png`
  return { code, url: getCountryFlagUrl(code) ?? remote }
}

const ISO_TO_FLAG_SLUG = new Map(
  `
  AD andorra  AE united_arab_emirates  AF afghanistan  AG antigua_and_barbuda  AI anguilla  AL albania
  AM armenia  AO angola  AR argentina  AS american_samoa  AT austria  AU australia  AW aruba
  AX aland_islands  AZ azerbaijan
  BA bosnia_and_herzegovina  BB barbados  BD bangladesh  BE belgium  BF burkina_faso  BG bulgaria
  BH bahrain  BI burundi  BJ benin  BM bermuda  BO bolivia  BR brazil  BS bahamas  BT bhutan  BW botswana
  BY belarus  BZ belize
  CA canada  CC cocos_island  CD democratic_republic_of_congo  CF central_african_republic
  CG republic_of_the_congo  CH switzerland  CI ivory_coast  CK cook_islands  CL chile  CM cameroon  CN china
  CO colombia  CR costa_rica  CU cuba  CV cape_verde  CX christmas_island  CY cyprus  CZ czech_republic
  DE germany  DJ djibouti  DK denmark  DM dominica  DO dominican_republic  DZ algeria
  EC ecuador  EE estonia  EG egypt  EH sahrawi_arab_democratic_republic  ER eritrea  ES spain  ET ethiopia
  FI finland  FJ fiji  FK falkland_islands  FM micronesia  FO faroe_islands  FR france
  GA gabon  GB united_kingdom  GD grenada  GE georgia  GG guernsey  GH ghana  GI gibraltar  GL greenland
  GM gambia  GN guinea  GP france  GQ equatorial_guinea  GR greece  GT guatemala  GU guam  GW guinea_bissau
  HK hong_kong  HN honduras  HR croatia  HT haiti  HU hungary
  ID indonesia  IE ireland  IL israel  IM isle_of_man  IN india  IO british_indian_ocean_territory  IQ iraq
  IR iran  IS iceland  IT italy
  JE jersey  JM jamaica  JO jordan  JP japan
  KE kenya  KG kyrgyzstan  KH cambodia  KM comoros  KN saint_kitts_and_nevis  KP north_korea  KR south_korea
  KW kuwait  KY cayman_islands  KZ kazakhstan
  LA laos  LB lebanon  LC st_lucia  LI liechtenstein  LK sri_lanka  LR liberia  LS lesotho  LT lithuania
  LU luxembourg  LV latvia  LY libya
  MA morocco  MC monaco  MD moldova  ME montenegro  MG madagascar  MH marshall_island
  MK republic_of_macedonia  ML mali  MM myanmar  MN mongolia  MO macao  MP northern_marianas_islands
  MQ martinique  MR mauritania  MS montserrat  MT malta  MU mauritius  MV maldives  MW malawi  MX mexico
  MY malaysia  MZ mozambique
  NA namibia  NE niger  NF norfolk_island  NG nigeria  NI nicaragua  NL netherlands  NO norway  NP nepal
  NR nauru  NU niue  NZ new_zealand
  OM oman
  PA panama  PE peru  PF french_polynesia  PG papua_new_guinea  PH philippines  PK pakistan  PL poland
  PR puerto_rico  PT portugal  PW palau  PY paraguay
  QA qatar
  RO romania  RS serbia  RU russia  RW rwanda
  SA saudi_arabia  SB solomon_islands  SC seychelles  SD sudan  SE sweden  SG singapore  SI slovenia
  SK slovakia  SL sierra_leone  SM san_marino  SN senegal  SO somalia  SR suriname  SS south_sudan
  ST sao_tome_and_principe  SV el_salvador  SY syria
  TD chad  TG togo  TH thailand  TJ tajikistan  TK tokelau  TL east_timor  TM turkmenistan  TN tunisia
  TO tonga  TR turkey  TT trinidad_and_tobago  TW taiwan  TZ tanzania
  UA ukraine  UG uganda  US united_states_of_america  UY uruguay
  VA vatican_city  VE venezuela  VG british_virgin_islands  VI virgin_islands  VN vietnam  VU vanuatu
  WS samoa
  YE yemen
  ZA south_africa  ZM zambia  ZW zimbabwe
`
    .trim()
    .split(/\s{2,}/)
    .map((row) => row.split(' ') as [string, string]),
)
