/*
 * Stands in for an enumerated type by keeping its value names in plain vectors. A value is the
 * position of its name plus one, and 0 means that there is no such value. NameIn and ValueIn hold
 * this rule for both directions, and the plain and the locale methods differ just in the vector
 * they pass. The remaining overrides give fixed answers or ignore their argument.
 */
#pragma once

#include <algorithm>
#include <vector>

#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Util_classes/Strings/String.h"
#include "qmx_engine_interfaces/I_Database.h"
#include "qmx_engine_interfaces/I_Type.h"
#include "qmx_engine_interfaces/I_Type_Enumerated.h"

namespace qmx::test {

/// An enumerated type named "Color" that belongs to no database. Its values count from 1.
class FakeEnumType final : public Implements<I_Type_Enumerated, I_Type> {
public:
    // The largest value is stored and reported, but neither the constructor nor AddValue compares
    // the number of names with it.
    explicit FakeEnumType(std::vector<String> names, unsigned short maxValue = 255)
        : mNames(std::move(names)), mMaxValue(maxValue) {}

    /// The names in the locale "de"; other locales have none.
    std::vector<String> germanNames;

    unsigned short get_MaxValue() const override { return mMaxValue; }
    void put_MaxValue(unsigned short largest) override { mMaxValue = largest; }
    void AddValue(String const& name) override { mNames.push_back(name); }
    // The reference points into mNames and holds until the next AddValue, which may move the
    // names.
    String const& get_ValueName(unsigned short value) const override { return NameIn(mNames, value); }
    unsigned short get_ValueByName(String const& name) const override { return ValueIn(mNames, name); }

    // germanNames is matched to mNames by position alone. If it holds just "Rot", value 1 gives
    // "Rot" and value 2 the empty string, even when mNames has a second name.
    String const& get_LocaleValueName(String const& locale, unsigned short value) const override {
        return locale == "de" ? NameIn(germanNames, value) : String::sEmpty();
    }

    unsigned short get_ValueByLocaleName(String const& locale, String const& name) const override {
        return locale == "de" ? ValueIn(germanNames, name) : 0;
    }

    // Counts the names in mNames but not the German ones: "red" and "green" give 5, and no names
    // give 0.
    unsigned get_MaxChars() const override {
        int longest = 0;
        for (String const& name : mNames) longest = std::max(longest, name.length());
        return static_cast<unsigned>(longest);
    }

    String const& get_Name() const override { return mName; }
    void put_Name(String const& name) override { mName = name; }
    String const& get_DefaultValue() const override { return mDefault; }
    void put_DefaultValue(String const& text) override { mDefault = text; }

    // What values never ask.
    int get_Id() const override { return 0; }
    TYPE_CATEGORY get_Category() const override { return {}; }
    smart_ptr<I_Database> get_Database() const override { return nullptr; }
    bool get_IsRemote() const override { return false; }
    bool get_IsInstantiable() const override { return true; }
    void put_IsInstantiable(bool) override {}
    bool get_IsFinal() const override { return true; }
    void put_IsFinal(bool) override {}
    unsigned get_Timestamp() const override { return 0; }
    // Registrations are dropped, so get_BaseType stays null and get_DerivedTypeCount stays 0
    // whatever was registered.
    void registerBaseType(smart_ptr<I_Type>) override {}
    smart_ptr<I_Type> get_BaseType() const override { return nullptr; }
    void registerDerivedType(smart_ptr<I_Type>) override {}
    void unregisterDerivedType(smart_ptr<I_Type>) override {}
    unsigned short get_DerivedTypeCount() const override { return 0; }
    smart_ptr<I_Type> get_DerivedType(unsigned short) const override { return nullptr; }

private:
    static String const& NameIn(std::vector<String> const& names, unsigned short value) {
        // The lower bound must be tested before the subtraction, since value 0 would index far
        // outside the vector.
        return value >= 1 && value <= names.size() ? names[value - 1] : String::sEmpty();
    }

    static unsigned short ValueIn(std::vector<String> const& names, String const& name) {
        auto const found = std::find(names.begin(), names.end(), name);
        // With "red" and "green", the name "green" is found at offset 1 and gives 2. An unknown
        // name gives 0, which NameIn turns into the empty string; of equal names the first one
        // wins.
        return found == names.end() ? 0 : static_cast<unsigned short>(found - names.begin() + 1);
    }

    std::vector<String> mNames;
    unsigned short mMaxValue;
    String mName = "Color";
    String mDefault;
};

}  // namespace qmx::test
