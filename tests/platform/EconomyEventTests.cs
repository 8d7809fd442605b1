using Catalog.Dynamicoffers;
using Catalog.Modules.Inventory;
using Catalog.Modules.Shared;
using Catalog.Modules.Store;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using Qel.Modules;

namespace Orvalis.Platform.Tests;

public sealed class EconomyEventTests
{
    public static TheoryData<IMessage, byte[]> Wire => new()
    {
        { new Item { ItemId = "a", Amount = 1 }, [10, 1, 97, 16, 1] },
        { new StoreContentUpdated { ProductIds = { "a", "b" } }, [26, 1, 97, 26, 1, 98] },
        { new PurchaseInfo { Content = new Content() }, [42, 0] },
        { new BuyProductSucceeded { ConvertedCurrencies = true }, [40, 1] },
        { new OfferDisplayed { Metadata = new Struct() }, [42, 0] },
        { new OfferPurchased { RecommendationId = "r" }, [42, 1, 114] },
    };

    [Theory]
    [MemberData(nameof(Wire))]
    public void Economy_events_have_the_expected_wire_format(IMessage message, byte[] bytes) => Assert.Equal(bytes, message.ToByteArray());

    [Fact]
    public void Economy_event_parameters_only_include_fields_that_are_set()
    {
        var bought = new PurchaseInfo { ProductId = "p1", Sku = "gems_1", SkuReferencePrice = 0.99 };

        Assert.Equal("catalog.modules.store.PurchaseInfo", ProtobufVeltoParser.GetProtoName(bought));
        Assert.Equal(
            new Dictionary<string, string> { ["product_id"] = "p1", ["sku"] = "gems_1", ["sku_reference_price"] = "0.99" },
            ProtobufVeltoParser.ToStringMap(bought));
        Assert.Equal(
            "suplimentary_iap_product_id",
            Assert.Single(ProtobufVeltoParser.ToStringMap(new BuyProductSucceeded { SuplimentaryIapProductId = "p" })).Key);
    }
}
