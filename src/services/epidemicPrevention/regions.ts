interface Region {
  RegionID: number
  NameCn: string
  /** 0: the country, 1: a province, 2: a city or district. */
  Layer: 0 | 1 | 2
  ParentID: number
}

const COUNTRY = 45
const FIRST_PROVINCE = 701
const FIRST_CITY = 3048

/**
 * Each line holds a province and its cities. No name may be moved or removed: the position of a name determines its id,
 * which the server knows.
 */
const names = `
安徽：安庆 蚌埠 亳州 池州 滁州 阜阳 合肥 淮北 淮南 黄山 六安 马鞍山 宿州 铜陵 芜湖 宣城
北京：昌平 朝阳 崇文 大兴 东城 房山 丰台 海淀 怀柔 门头沟 密云 平谷 石景山 顺义 通州 西城 延庆
重庆：巴南 北碚 璧山 长寿 城口 大渡口 大足 垫江 丰都 奉节 涪陵 合川 江北 江津 九龙坡 开县 两江新区 梁平 南岸 南川 彭水 黔江 綦江 荣昌 沙坪坝 石柱 双桥 铜梁 潼南 万盛 万州 武隆 巫山 巫溪 秀山 永川 酉阳 渝北 云阳 渝中 忠县
福建：福州 龙岩 南平 宁德 莆田 泉州 三明 厦门 漳州
甘肃：金昌 定西 甘南 天水 嘉峪关 酒泉 兰州市 临夏 陇南 平凉 庆阳 白银 武威 张掖
广东：潮州 东莞 佛山 广州 河源 惠州 江门 揭阳 茂名 梅州 清远 汕头 汕尾 韶关 深圳 阳江 云浮 湛江 肇庆 中山 珠海
广西：百色 北海 崇左 防城港 贵港 桂林 河池 贺州 来宾 柳州 南宁 钦州 梧州 玉林
贵州：安顺 毕节 贵阳 六盘水 黔东南 黔南 黔西南 铜仁 遵义
海南：白沙 保亭 澄迈 儋州 定安 东方 海口 昌江 乐东 临高 陵水 琼海 琼中 三沙 三亚 屯昌 万宁 文昌 五指山
河北：保定 沧州 承德 邯郸 衡水 廊坊 秦皇岛 石家庄 唐山 邢台 张家口
黑龙江：大兴安岭 大庆 哈尔滨 鹤岗 黑河 佳木斯 鸡西 牡丹江 齐齐哈尔 七台河 双鸭山 绥化 伊春
河南：安阳 鹤壁 焦作 济源 开封 漯河 洛阳 南阳 平顶山 濮阳 三门峡 商丘 新乡 信阳 许昌 郑州 周口 驻马店
香港
湖北：恩施 鄂州 黄冈 黄石 荆门 荆州 潜江 神农架 十堰 随州 天门 武汉 襄阳 咸宁 仙桃 孝感 宜昌
湖南：常德 长沙 郴州 衡阳 怀化 娄底 邵阳 湘潭 湘西 益阳 永州 岳阳 张家界 株洲
内蒙古：阿拉善 包头 巴彦淖尔 赤峰 呼和浩特 呼伦贝尔 鄂尔多斯 通辽 乌兰察布 乌海 锡林郭勒 兴安
江苏：常州 淮安 连云港 南京 南通 宿迁 苏州 泰州 无锡 徐州 盐城 扬州 镇江
江西：抚州 赣州 吉安 景德镇 九江 南昌 萍乡 上饶 新余 宜春 鹰潭
吉林：白城 白山 长春 吉林 辽源 四平 松原 通化 延边
辽宁：鞍山 本溪 朝阳 大连 丹东 抚顺 阜新 葫芦岛 锦州 辽阳 盘锦 沈阳 铁岭 营口
澳门
宁夏：固原 石嘴山 吴忠 银川 中卫
青海：果洛 海北 海东 海南 海西 黄南 西宁 玉树
陕西：安康 宝鸡 汉中 商洛 铜川 渭南 西安 咸阳 延安 榆林
山东：滨州 德州 东营 菏泽 济南 济宁 莱芜 聊城 临沂 青岛 日照 泰安 潍坊 威海 烟台 枣庄 淄博
上海：宝山 长宁 崇明 奉贤 虹口 黄浦 嘉定 静安 金山 卢湾 闵行 浦东新区 普陀 青浦 松江 徐汇 杨浦 闸北
山西：长治 大同 晋城 晋中 临汾 吕梁 朔州 太原 忻州 阳泉 运城
四川：阿坝 巴中 成都 达州 德阳 甘孜 广安 广元 乐山 凉山 泸州 眉山 绵阳 南充 内江 攀枝花 遂宁 雅安 宜宾 自贡 资阳
台湾：彰化县 嘉义市 嘉义县 新竹市 新竹县 花莲县 宜兰县 高雄市 高雄县 基隆市 苗栗县 南投县 澎湖县 屏东县 台中市 台中县 台南市 台南县 台北市 台北县 台东县 桃园县 云林县
天津：宝坻 北辰 滨海新区 东丽 河北 河东 和平 河西 红桥 静海 津南 蓟县 南开 宁河 武清 西青
西藏：拉萨 那曲 阿里 林芝 昌都 山南 日喀则
新疆：阿克苏 阿拉尔 阿勒泰 巴音郭楞 北屯 博尔塔拉 昌吉 哈密 和田 伊犁 克拉玛依 喀什 克孜勒苏 石河子 塔城 图木舒克 吐鲁番 乌鲁木齐 五家渠
云南：保山 楚雄 大理 德宏 迪庆 红河 昆明 丽江 临沧 怒江 普洱 曲靖 文山 西双版纳 玉溪 昭通
浙江：杭州 湖州 嘉兴 金华 丽水 宁波 衢州 绍兴 台州 温州 舟山
`

/** Returns the country, then all provinces, then all cities in the order of their provinces. */
function regions(): Region[] {
  const lines = names
    .trim()
    .split('\n')
    .map((line) => line.split('：'))
  const provinces = lines.map(([NameCn = ''], place): Region => ({
    RegionID: FIRST_PROVINCE + place,
    NameCn,
    Layer: 1,
    ParentID: COUNTRY,
  }))
  const cities = lines.flatMap(([, list], place) =>
    (list?.split(' ') ?? []).map((NameCn) => ({ NameCn, ParentID: FIRST_PROVINCE + place })),
  )
  return [
    { RegionID: COUNTRY, NameCn: '中国', Layer: 0, ParentID: 0 },
    ...provinces,
    ...cities.map((city, place): Region => ({ RegionID: FIRST_CITY + place, ...city, Layer: 2 })),
  ]
}

export const regionTable: readonly Region[] = regions()
