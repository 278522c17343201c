// Buying and selling, without a screen.
//
// A trade is put together: goods are taken from the shelf onto the party's board, own things are laid on the shelf.
// Nobody pays before it is closed; then all of it counts at once. Undoing it gives everything back. Buy() and Sell()
// are for one thing, at once.

#pragma once

#include <array>

#include "party/prices.h"
#include "screens/items/personal_board.h"
#include "screens/shops/shop_things.h"

enum ShopOwner : int8_t { kNobodys = 0, kOfTheShop = 1, kOfTheParty = 2 };

class CShopTrade {
public:
    static constexpr int kPlaces = 30;  // on the shelf

    struct PLACE {
        THING thing;
        ShopOwner owner = kNobodys;
    };

    void Open(int shopNumber);

    // --- The open trade

    int BuyTotal() const;
    int SellTotal() const;
    int Balance() const { return SellTotal() - BuyTotal(); }
    bool IsBuying() const;   // something on the board isn't paid yet
    bool IsSelling() const;  // something of the party's lies on the shelf
    bool IsBagTooSmall() const;
    void Close();
    bool Undo();  // false: something found no place and still lies on the shelf

    // --- The player's hand

    ShopOwner inHand = kNobodys;  // whose the thing is that it carries
    // Goods go back to the shelf, own things to the first free place. False: the party holds too much.
    bool PutBack(const THING& thing, ShopOwner whose);

    // --- One thing

    bool HasRoomFor(int item) const;
    int Buy(int place);  // where it lies now; -1: no good, no room or no money
    // The party's own thing for money. It must be allowed to leave.
    void Sell(int page, int position);

    // Whose the thing on a place of the board is.
    ShopOwner OwnerOf(int page, int position) const { return owner.at(Index(page, position)); }
    void SetOwner(int page, int position, ShopOwner whose) { owner.at(Index(page, position)) = whose; }

    PLACE shelf[kPlaces];

private:
    void FillShelf();
    void TakeBack(int page, int position);
    int MakeRoomFor(const THING& thing);
    void FindOwners();
    void RemoveWhatIsUnique();

    // The board's pages, one behind the other.
    static constexpr size_t kBoardPlaces[] = {ITEM_PACK::kMostCapacity, kMembers* CDngStatusData::kOrdinaryWeapons,
                                              CDngStatusData::kOrdinaryAttachments};
    static constexpr size_t Index(int page, int position) {
        size_t index = static_cast<size_t>(position);
        for (int i = 0; i < page; i++) index += kBoardPlaces[i];
        return index;
    }

    int shop = 0;
    std::array<ShopOwner, kBoardPlaces[0] + kBoardPlaces[1] + kBoardPlaces[2]> owner{};
};
