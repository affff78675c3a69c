/*
 * Registers a small class and its enumeration under text names, then reaches methods, fields,
 * properties and statics through those names alone. The fixture holds one object and hands it to
 * the invoker as its base, so the lookups depend on the object's real class. The tests go from
 * instance members to statics, and then to lookups that have to throw.
 */
#include <gtest/gtest.h>

#include "library/foundation/values/Error.h"
#include "library/storage/names/ReflectionInvoker.h"

namespace vorel {
namespace {

struct Base {
    virtual ~Base() = default;
    int32_t before = 1;
};

struct Lift : Base {
    enum class Door { Closed, Open };

    static int32_t Sum(int32_t a, int32_t b) { return a + b; }
    void Call(int32_t wanted) { floor = wanted; }
    int32_t Call(Text wanted) {
        return wanted.Length();
    }  // NOLINT(readability-convert-member-functions-to-static)
    float GetSpeed() const { return speed; }
    // Doubling the value tells the setter from a direct write to the field: 1.5 must come back as
    // 3.
    void SetSpeed(float value) { speed = value * 2; }

    int32_t floor = 0;
    float speed = 1;
    static inline int32_t count = 3;
};

class ReflectionInvokerTest : public testing::Test {
protected:
    // This runs anew for every test, so registering the same names again has to be harmless. The
    // casts are needed because the name Call alone does not tell the compiler which overload is
    // meant.
    ReflectionInvokerTest() {
        ReflectionInvoker::Register<Lift>(u"station.Lift")
            .Add(u"Sum", &Lift::Sum)
            .Add(u"Call", static_cast<void (Lift::*)(int32_t)>(&Lift::Call))
            .Add(u"Call", static_cast<int32_t (Lift::*)(Text)>(&Lift::Call))
            .Add(u"GetSpeed", &Lift::GetSpeed)
            .Add(u"floor", &Lift::floor)
            .Add(u"count", &Lift::count)
            .AddProperty(u"Speed", &Lift::GetSpeed, &Lift::SetSpeed);
        ReflectionInvoker::Register<Lift::Door>(u"station.Lift.Door");
    }
    Lift lift;
    Base& target = lift;
};

TEST_F(ReflectionInvokerTest, ReachesMembersOfTheObjectsOwnClass) {
    // The part in parentheses does not hinder the lookup of Call; the int32_t argument selects the
    // overload that sets the floor.
    ReflectionInvoker::InvokeMethod(target, u"Call(floor)", {int32_t{4}});
    EXPECT_EQ(ReflectionInvoker::GetMember<int32_t>(target, u"floor"), 4);
    // The same name with a Text argument reaches the other overload, which returns the length of
    // "three", 5.
    EXPECT_EQ(ReflectionInvoker::InvokeMethodAs<int32_t>(target, u"Call", {Text(u"three")}), 5);

    ReflectionInvoker::SetMember(target, u"Speed", 1.5f);
    EXPECT_EQ(ReflectionInvoker::GetMember<float>(target, u"Speed"), 3);
    EXPECT_EQ(std::any_cast<float>(ReflectionInvoker::InvokeMethod(target, u"GetSpeed")), 3);
}

TEST_F(ReflectionInvokerTest, ReachesStaticMembersByTheNameOfTheClass) {
    EXPECT_EQ(ReflectionInvoker::InvokeStaticAs<int32_t>(u"station.Lift", u"Sum", {2, 3}), 5);
    // The field is static, so it keeps the 7 after this test; a test that relies on the initial 3
    // would depend on the order of tests.
    ReflectionInvoker::SetStaticMember(u"station.Lift", u"count", int32_t{7});
    EXPECT_EQ(ReflectionInvoker::GetStaticMember<int32_t>(u"station.Lift", u"count"), 7);
    const std::any door = ReflectionInvoker::ToEnumValue(u"station.Lift.Door", 1);
    EXPECT_EQ(std::any_cast<Lift::Door>(door), Lift::Door::Open);
}

TEST_F(ReflectionInvokerTest, NamesWhatIsMissing) {
    EXPECT_THROW(ReflectionInvoker::ResolveType(u"station.Stairs"), Error);
    // A double fits neither overload of Call, and no conversion to int32_t is attempted.
    EXPECT_THROW(ReflectionInvoker::InvokeMethod(target, u"Call", {1.5}), Error);
    // Call and floor belong to an object, so asking for them by the class name alone must fail
    // even though both are registered.
    EXPECT_THROW(ReflectionInvoker::InvokeStatic(u"station.Lift", u"Call", {int32_t{4}}), Error);
    EXPECT_THROW(ReflectionInvoker::GetStaticMember<int32_t>(u"station.Lift", u"floor"), Error);
    // The member exists here but holds an int32_t, which is why this error is a FormatError.
    EXPECT_THROW(ReflectionInvoker::GetMember<Text>(target, u"floor"), FormatError);
    const NamedMembers& type = ReflectionInvoker::ResolveType(u"station.Lift");
    EXPECT_NO_THROW(ReflectionInvoker::FindProperty(type, u"Speed"));
    // Fields and properties are looked up apart: each of these two names exists, but as the other
    // kind.
    EXPECT_THROW(ReflectionInvoker::FindProperty(type, u"floor"), Error);
    EXPECT_THROW(ReflectionInvoker::FindField(type, u"Speed"), Error);
    EXPECT_THROW(ReflectionInvoker::ToEnumValue(u"station.Lift", 1), Error);
}

}  // namespace
}  // namespace vorel
