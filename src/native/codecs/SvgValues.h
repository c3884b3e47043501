#pragma once
#include "native/codecs/SvgDocument.h"

// The values of SVG attributes, and what is computed with them.
namespace Vaziza::Codecs {

struct Box {
  double left = INFINITY, top = INFINITY, right = -INFINITY, bottom = -INFINITY;

  double Width() const { return right - left; }
  double Height() const { return bottom - top; }
  bool IsEmpty() const { return !(left < right && top < bottom); }
  void Include(double x, double y);
  void Include(const Box& box);
  Box Within(const Box& box) const;
};

Box BoxOf(const SvgDocument::Path& path);
SvgDocument::Path Transform(SvgDocument::Path path, const cairo_matrix_t& matrix);
cairo_matrix_t Chain(const cairo_matrix_t& first, const cairo_matrix_t& second);

std::optional<double> TakeNumber(std::string_view& text);  // with the blanks and commas before it
std::vector<double> ParseNumbers(std::string_view text);   // up to the first that is none
std::optional<Color32> ParseSvgColor(std::string_view text);
cairo_matrix_t ParseTransform(std::string_view text);

class PathBuilder {
 public:
  void MoveTo(double x, double y);
  void LineTo(double x, double y);
  void CurveTo(double x1, double y1, double x2, double y2, double x, double y);
  void ArcTo(double radiusX, double radiusY, double degrees, bool isLarge, bool isClockwise, double x, double y);
  void Close();
  void AddRect(double x, double y, double width, double height, double radiusX, double radiusY);
  void AddEllipse(double x, double y, double radiusX, double radiusY);
  void AddData(std::string_view data);  // up to its first error

  SvgDocument::Path path;

 private:
  void Add(cairo_path_data_type_t type, std::initializer_list<double> coordinates);

  double _x = 0, _y = 0, _startX = 0, _startY = 0;
};

}  // namespace Vaziza::Codecs
