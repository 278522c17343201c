// The files of item models in dun/item/main_data/. Things that look alike could share one, but each may look its own
// way.

#include <algorithm>
#include <iterator>

#include "party/item_tables.h"

static constexpr struct {
    int16_t item;
    const char* name;
} ITEM_NAME_TBL_NEW[] = {
    {81, "atfire"},     {82, "atice"},       {83, "atthunde"},     {84, "atwind"},    {85, "atholy"},
    {91, "atpower"},    {92, "atdamage"},    {93, "atspeed"},      {94, "atmagic"},   {95, "juelgnet"},
    {96, "juelamst"},   {97, "juelaqua"},    {98, "jueldaia"},     {99, "juelemrd"},  {100, "juelparl"},
    {101, "juelravia"}, {102, "juelprdt"},   {103, "juelsphr"},    {104, "juelopal"}, {105, "jueltpaz"},
    {106, "jueltrqu"},  {107, "taiyou"},     {111, "zatdino"},     {112, "zatunded"}, {113, "zatsea"},
    {114, "zatstorn"},  {115, "zatplant"},   {116, "zatbeast"},    {117, "zatsky"},   {118, "zatmetal"},
    {119, "zatmimic"},  {120, "zatmaji"},    {132, "mayokest"},    {133, "mayokenr"}, {134, "mayokenb"},
    {135, "mayokedk"},  {136, "dounut"},     {137, "skanacnd"},    {138, "kusamoti"}, {139, "majopafe"},
    {140, "sasorijk"},  {141, "ninjncki"},   {145, "mizufutu"},    {146, "mizuoisi"}, {147, "mizugoku"},
    {148, "pan"},       {149, "chicken"},    {150, "bin2drnk"},    {151, "dokukesi"}, {152, "seisui"},
    {153, "sekken"},    {154, "mityheal"},   {155, "cheese"},      {159, "bakudan"},  {160, "ishi"},
    {161, "masekifi"},  {162, "masekiic"},   {163, "masekitd"},    {164, "masekiwd"}, {165, "masekiho"},
    {166, "isiranbo"},  {167, "nebapeac"},   {168, "bomnuts"},     {169, "dokuring"}, {170, "banana"},
    {171, "konamedu"},  {172, "konakata"},   {173, "konawarp"},    {174, "konakawa"}, {175, "konaexit"},
    {176, "konafuka"},  {177, "konarepe"},   {178, "konalvup"},    {179, "pocket"},   {180, "edenfurt"},
    {181, "takaraky"},  {182, "hyoutan"},    {183, "konarepe_at"}, {185, "turisao"},  {186, "ninzin"},
    {187, "imodango"},  {188, "minon"},      {189, "battan"},      {190, "puti"},     {191, "savesyo"},
    {193, "ebi"},       {195, "gkeysarvok"}, {196, "hikaruis"},    {197, "gkeymimi"}, {198, "akaikimi"},
    {199, "togecchi"},  {200, "candy"},      {201, "hook"},        {202, "oukenost"}, {203, "kayaku"},
    {204, "tokeisin"},  {205, "tongrmrn"},   {206, "gkey_ds"},     {207, "keytuno"},  {208, "mikazuki"},
    {209, "orgelnej"},  {210, "taiysirs"},   {211, "tukisirs"},    {212, "ticket"},   {216, "keyhone"},
    {217, "keyhige"},   {218, "keysenst"},   {219, "keyishi"},     {220, "handol"},   {221, "keysikok"},
    {222, "fkey_ds"},   {224, "torokoil"},   {225, "taiysizk"},    {226, "pitisakn"}, {227, "kusasakn"},
    {228, "keyhitug"},  {229, "yuukiita"},   {230, "patapata"},    {231, "key_eye"},  {233, "map"},
    {234, "masuisyo"},  {235, "dorahane"},   {236, "keydokut"},    {237, "hengemiz"}, {238, "worldmap"},
    {239, "honepend"},  {240, "tukifue"},    {241, "mahoranp"},    {242, "tukinoob"}, {243, "kairing"},
    {244, "sosareij"},  {245, "icebig"},     {246, "icemid"},      {247, "icesml"},   {248, "keyhonoo"},
    {249, "hantmimi"},  {250, "kouyaku"},    {251, "fundtion"},    {252, "haniwa"},   {253, "manual"},
    {254, "pezutama"},
};

const char* GetItemModelName(int item) {
    const auto* found = std::ranges::find_if(ITEM_NAME_TBL_NEW, [item](const auto& row) { return row.item == item; });
    return found != std::end(ITEM_NAME_TBL_NEW) ? found->name : nullptr;
}

std::string GetWeaponModelName(int weapon) {
    static constexpr const char* kPrefixes[kMembers] = {"c01w", "c04w", "c06w", "c05w", "c10w", "c18w"};
    const int owner = WhoIsWeaponEquip(weapon);
    if (owner < 0) return {};
    const int index = weapon - defWeapon[owner];
    return std::string(kPrefixes[owner]) + (index < 10 ? "0" : "") + std::to_string(index);
}

std::string GetItemModelPath(int item) {
    constexpr int kStandIn = 145;
    item = TransWepNo(item);
    const std::string weapon = GetWeaponModelName(item);
    if (!weapon.empty()) return "dun/item/main_wep/" + weapon;
    const char* name = GetItemModelName(item);
    return std::string("dun/item/main_data/") + (name ? name : GetItemModelName(kStandIn));
}
